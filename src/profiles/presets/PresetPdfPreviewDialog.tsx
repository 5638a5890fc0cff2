import { FileText, X } from "lucide-react";
import { useId } from "react";
import { Clipped, IconButton, ModalDialog, PdfPreviewFrame } from "../../kit";
import type { PresetResume } from "../../lib/records/profiles";
import { presetContentCacheKey } from "../../lib/resume/presets";
import { useProfiles } from "../context";

interface PresetPdfPreviewDialogProps {
  profileId: string;
  preset: PresetResume;
  onClose(): void;
}

export function PresetPdfPreviewDialog({ profileId, preset, onClose }: PresetPdfPreviewDialogProps) {
  const { presets } = useProfiles();
  const titleId = useId();
  return (
    <ModalDialog
      open
      onClose={onClose}
      ariaLabelledBy={titleId}
      className="flex h-[calc(100vh-var(--title-bar)-48px)] w-220 flex-col overflow-hidden"
    >
      <header className="flex items-start gap-3 px-6 pt-5 pb-4">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="font-semibold font-title text-[18px] leading-tight">
            Preset PDF preview
          </h2>
          <Clipped className="mt-1.5 text-muted">
            {[preset.fileName, preset.tag].filter(Boolean).join(" • ")}
          </Clipped>
        </div>
        <IconButton label="Close preset preview" icon={<X />} size="s" onClick={onClose} />
      </header>
      <p className="flex items-center gap-2 bg-surface px-6 py-2 text-muted text-xs">
        <FileText />
        <Clipped>{preset.fileName}</Clipped>
      </p>
      <PdfPreviewFrame
        cacheKey={presetContentCacheKey(profileId, preset.id)}
        loadPdf={() => presets.loadPresetPdf(profileId, preset.id)}
      />
    </ModalDialog>
  );
}
