/*
 * Lays out the sources of a project in one of two views: everything grouped by kind, or a calendar
 * with the journal of a single day. The choice lives in the sources.sourcesView store, and the
 * materials come from sources.materials, which may still be without a list. Both views draw from
 * that one list, so switching between them fetches nothing here.
 */
import { Library } from "lucide-react";
import { EmptyState, SegmentedControl, SkeletonText, useStore } from "#kit";
import type { ProjectMaterial } from "#lib/records/projects";
import { groupProjectMaterials } from "../model/materialGroups";
import { useProjectsPage } from "../page/projectsPage";
import { DayCard } from "./DayCard";
import { JournalMonth, ProjectInstructions } from "./journalSide";
import { MaterialCard } from "./MaterialCard";

/**
 * The values are what gets written to sources.sourcesView, and "day" is compared by hand below, so
 * a renamed value has to change in both places.
 */
const SOURCES_VIEWS = [
  { value: "resources", label: "All sources" },
  { value: "day", label: "Journal by day" },
] as const;

export function SourcesView() {
  const { sources } = useProjectsPage();
  const view = useStore(sources.sourcesView);
  // No list and an empty list mean different things. Without a list, the grouped view shows a
  // skeleton; an empty array counts as loaded and leads to the "No sources yet." message. The day
  // view takes an empty array in place of a missing list, so its calendar and form appear at once.
  const materials = useStore(sources.materials);
  return (
    <div className="min-h-0 flex-1 scroll-pb-20 overflow-y-auto px-5 pt-4 pb-20">
      <div className="mb-5 flex flex-wrap items-center justify-between gap-3">
        <p className="text-muted">Files and notes in this project inform every chat response.</p>
        <SegmentedControl
          label="Sources view"
          value={view}
          segments={SOURCES_VIEWS}
          onChange={sources.sourcesView.set}
        />
      </div>
      {view === "day" ? (
        <div className="grid @2xl:grid-cols-[280px_minmax(0,1fr)] items-start gap-5">
          <div className="space-y-3">
            <ProjectInstructions />
            <JournalMonth materials={materials ?? []} />
          </div>
          <DayCard materials={materials ?? []} />
        </div>
      ) : materials ? (
        <AllSources materials={materials} />
      ) : (
        <SkeletonText lines={5} />
      )}
    </div>
  );
}

function AllSources({ materials }: { materials: readonly ProjectMaterial[] }) {
  const { profile, application, captions, scheduled, journal } = groupProjectMaterials(materials);
  // The order here is the order on the page. Profile and application are single materials or
  // absent, so they are wrapped to match the lists. Empty sections drop out, so a title never
  // reads "(0)": with a profile and three journal entries, what remains is "Profile" and "Journal
  // (3)".
  const sections = [
    { title: "Profile", cards: profile ? [profile] : [] },
    { title: "Application", cards: application ? [application] : [] },
    { title: `Interview captions (${captions.length})`, cards: captions },
    { title: `Scheduled interviews (${scheduled.length})`, cards: scheduled },
    { title: `Journal (${journal.length})`, cards: journal },
  ].filter(({ cards }) => cards.length > 0);

  if (sections.length === 0) {
    return (
      <EmptyState icon={<Library />} title="No sources yet.">
        Add journal notes under Journal by day, or sync a hiring path.
      </EmptyState>
    );
  }
  // Sections of one card stand side by side.
  const columns = "grid @3xl:grid-cols-2 @6xl:grid-cols-3 grid-cols-1 gap-x-3";
  // A section with several cards spans the whole row and repeats the same columns inside, so its
  // cards line up with the single ones. With one profile and three journal entries, the profile
  // takes one column and the journal a full row of its own.
  return (
    <div className={`${columns} gap-y-5`}>
      {sections.map(({ title, cards }) => (
        <section
          key={title}
          aria-label={title}
          className={cards.length > 1 ? "col-span-full" : "flex flex-col"}
        >
          <h3 className="mb-2 font-[560] text-faint text-xs">{title}</h3>
          <div className={cards.length > 1 ? `${columns} gap-y-3` : "grid flex-1"}>
            {cards.map((material) => (
              <MaterialCard key={material.id} material={material} showsDay />
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}
