/*
 * Draws one material as a card with its title, role, kind and a preview of its text, plus buttons
 * to edit and delete it. Both the day view and the list of all sources use it, and the latter asks
 * for the day on each card. The buttons pass only the material's id to sources, which does the
 * work.
 */
import { Pencil, Trash2 } from "lucide-react";
import { Chip, type ChipTone, Clipped, IconButton, useStore } from "#kit";
import { JOURNAL_ENTRY_TYPES } from "#lib/projects";
import type { MaterialRole, ProjectMaterial } from "#lib/records/projects";
import { materialDayLabel } from "../model/journal";
import { dotted } from "../model/labels";
import { useProjectsPage } from "../page/projectsPage";

/**
 * Typed as a full Record, so a role added to MaterialRole fails to compile until it has a tone
 * here.
 */
const ROLE_TONES: Record<MaterialRole, ChipTone> = {
  canonical: "success",
  revision: "warning",
  source: "plain",
};

/**
 * The label from the journal's own list wins. Other types are made readable from their key: "pdf"
 * becomes "PDF", and "status_report" becomes "Status report", since only the first letter is
 * raised and underscores turn into spaces.
 */
function typeLabel(type: string): string {
  const label = JOURNAL_ENTRY_TYPES.find(({ value }) => value === type)?.label;
  return (
    label ?? (type === "pdf" ? "PDF" : type.charAt(0).toUpperCase() + type.slice(1).replaceAll("_", " "))
  );
}

export function MaterialCard({
  material,
  showsDay = false,
}: {
  material: ProjectMaterial;
  /**
   * For lists that mix several days. When false, the day's place in the caption line gets false
   * instead of a label.
   */
  showsDay?: boolean;
}) {
  const page = useProjectsPage();
  const { sources } = page;
  // Locks both buttons together, so neither an edit nor a deletion can be started from a card
  // while the page is busy.
  const busy = useStore(page.busy);
  const { id, title, type, materialRole, isCut, contentPreview } = material;
  return (
    <article
      aria-label={title}
      className="min-w-0 rounded-[12px] border border-line bg-surface/50 pt-2 pr-2 pb-3.5 pl-4"
    >
      <div className="flex items-center">
        <Clipped className="mr-2 flex-1 font-[560]">{title}</Clipped>
        <IconButton
          size="s"
          label="Edit material"
          icon={<Pencil className="size-4!" />}
          disabled={busy}
          onClick={() => sources.edit(id)}
        />
        <IconButton
          size="s"
          label="Delete material"
          icon={<Trash2 className="size-4!" />}
          disabled={busy}
          removesRow
          onClick={() => sources.deleteMaterial(id)}
        />
      </div>
      <p className="flex items-center gap-2 text-faint text-xs tabular-nums">
        <Chip tone={ROLE_TONES[materialRole]} className="capitalize">
          {materialRole}
        </Chip>
        {dotted(
          typeLabel(type),
          showsDay && materialDayLabel(material, sources.todayKey),
          isCut === true && "Only its beginning was read",
        )}
      </p>
      <p className="wrap-anywhere mt-2 line-clamp-4 whitespace-pre-line pr-2 text-muted">{contentPreview}</p>
    </article>
  );
}
