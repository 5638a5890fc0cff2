/*
 * Draws one saved session as a table row. A click anywhere on the row opens the session, while the
 * buttons at its end open or delete it without setting off the row's own click. What happens then
 * is up to the callbacks from the table.
 */
import { Clock, Play, Trash2 } from "lucide-react";
import type { MouseEvent } from "react";
import {
  Chip,
  Clipped,
  CompanyLogo,
  classNames,
  IconButton,
  ProfileNameChip,
  TableCell,
  TableRow,
  useAppTimeZone,
} from "#kit";
import { formatSessionDuration, sessionMediaKind } from "#lib/interviews/sessionArtifacts";
import { formatSessionTime, type SavedSessionRow } from "./savedSessions";

/**
 * Keyed by the `kind` that `sessionMediaKind` returns and spread into the chip, so a new kind
 * needs an entry here. A look sets either a tone or a hue.
 */
const MEDIA_LOOKS = {
  recording: { tone: "success" },
  captions: { hue: 295 },
  synced: { tone: "warning" },
} as const;

interface SessionRowProps {
  row: SavedSessionRow;
  /**
   * Counts from 1 across pages: the first row of page 2 at 10 a page is 11. Odd numbers get the
   * shaded background.
   */
  number: number;
  /**
   * Has to match the head's columns, as it adds or drops a cell.
   */
  showsProfile: boolean;
  isFocused: boolean;
  serverUrl: string;
  onOpen(): void;
  onDelete(): void;
}

export function SessionRow({
  row,
  number,
  showsProfile,
  isFocused,
  serverUrl,
  onOpen,
  onDelete,
}: SessionRowProps) {
  // Also goes into the button labels, which tells one row's buttons from another's for screen
  // readers.
  const time = formatSessionTime(row.startedAt, useAppTimeZone().timeZone);
  const media = sessionMediaKind(row.session);
  // Without stopping the event, it would bubble up to the row: deleting would open the session
  // too, and the play button would open it twice.
  const alone = (action: () => void) => (event: MouseEvent) => {
    event.stopPropagation();
    action();
  };

  return (
    <TableRow
      selected={isFocused}
      data-tooltip="Open saved session"
      onClick={onOpen}
      className={classNames("cursor-pointer", number % 2 === 1 && !isFocused && "bg-surface/40")}
    >
      <TableCell className="px-0! text-center text-faint tabular-nums">{number}</TableCell>
      <TableCell className="text-muted tabular-nums">{time}</TableCell>
      <TableCell>
        <span className="flex items-center gap-2">
          <CompanyLogo
            size="xs"
            company={row.companyName}
            domain={row.companyDomain}
            serverUrl={serverUrl}
            jobRowDomainOnly
          />
          <Clipped>{row.companyName}</Clipped>
        </span>
      </TableCell>
      <TableCell>
        <Clipped className="font-[560]">{row.title}</Clipped>
      </TableCell>
      <TableCell className="text-muted tabular-nums">R{row.roundNumber}</TableCell>
      {showsProfile && (
        <TableCell>
          <ProfileNameChip profile={row.profile} label={row.profileName || "Profile"} />
        </TableCell>
      )}
      <TableCell>
        <span className="flex items-center gap-1.5 text-muted tabular-nums">
          <Clock className="size-3.5!" />
          {formatSessionDuration(row.session)}
        </span>
      </TableCell>
      <TableCell>
        <Chip {...MEDIA_LOOKS[media.kind]}>{media.label}</Chip>
      </TableCell>
      <TableCell className="text-right">
        <IconButton
          size="s"
          label={`Open session from ${time}`}
          tooltip="Open saved session"
          icon={<Play />}
          onClick={alone(onOpen)}
        />
        <IconButton
          size="s"
          label={`Delete session from ${time}`}
          tooltip="Delete saved session"
          icon={<Trash2 />}
          onClick={alone(onDelete)}
        />
      </TableCell>
    </TableRow>
  );
}
