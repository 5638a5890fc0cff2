import { BookmarkPlus, Rss, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Button, classNames, useStore } from "#kit";
import { sameFeedSnapshot } from "#lib/jobs/list/feeds";
import { useJobs } from "../context";
import { RulesMenu } from "../rules/RulesMenu";
import { canBeFeed, showsAllJobs } from "./feedView";
import { SaveFeedDialog } from "./SaveFeedDialog";

/** The saved views of the table. A press brings one back as it was saved. */
export function JobFeedBar() {
  const { feeds } = useJobs();
  const state = useStore(feeds);
  const [isSaving, setSaving] = useState(false);
  const { currentSnapshot } = state;
  const active = state.feeds.find((feed) => sameFeedSnapshot(feed.snapshot, currentSnapshot));
  const isAll = !active && showsAllJobs(currentSnapshot);

  return (
    <div className="flex min-w-0 flex-1 basis-140 items-start gap-2 pt-0.75">
      <span className="flex h-7.5 items-center gap-1.5 text-faint text-xs">
        <Rss className="size-3.5!" />
        Feed
      </span>
      <div className="-m-1 flex max-h-19 min-w-0 flex-wrap items-center gap-1 overflow-y-auto p-1">
        <FeedChip isActive={isAll}>
          <button
            type="button"
            aria-pressed={isAll}
            data-tooltip="Show all jobs without feed filters"
            onClick={feeds.resetFeed}
            className="h-full rounded-full px-3"
          >
            All jobs
          </button>
        </FeedChip>
        {state.feeds.map(({ id, name }) => (
          <FeedChip key={id} isActive={id === active?.id}>
            <button
              type="button"
              aria-pressed={id === active?.id}
              data-tooltip={`Apply feed "${name}"`}
              onClick={() => feeds.applyFeed(id)}
              className="h-full max-w-52 truncate rounded-full pr-1 pl-3"
            >
              {name}
            </button>
            <button
              type="button"
              aria-label={`Delete feed ${name}`}
              // The second press of a double click would hit the feed that has moved here.
              onClick={({ detail }) => detail < 2 && feeds.deleteFeed(id)}
              className="mr-0.75 grid size-6 place-items-center rounded-full opacity-45 transition-opacity hover:bg-hover focus-visible:opacity-100 group-hover/feed:opacity-100"
            >
              <X className="size-3!" />
            </button>
          </FeedChip>
        ))}
        {canBeFeed(currentSnapshot) && (
          <Button
            kind="quiet"
            size="s"
            icon={<BookmarkPlus />}
            tooltip="Save the current filters as a feed"
            onClick={() => setSaving(true)}
          >
            Save as feed
          </Button>
        )}
      </div>
      {/* At the far end it would lie under the toasts that tell of new jobs. */}
      <RulesMenu />
      {isSaving && (
        <SaveFeedDialog snapshot={currentSnapshot} onSave={feeds.saveFeed} onClose={() => setSaving(false)} />
      )}
    </div>
  );
}

function FeedChip({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  return (
    <span
      className={classNames(
        "group/feed relative flex h-7.5 shrink-0 items-center rounded-full font-[550] text-xs transition-colors duration-150",
        isActive ? "bg-accent-soft text-accent-strong" : "text-muted hover:bg-surface hover:text-text",
      )}
    >
      {children}
    </span>
  );
}
