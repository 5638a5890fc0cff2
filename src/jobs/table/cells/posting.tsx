/** What the posting is: its link, title, company, platform and who published it. */
import {
  Clipped,
  CompanyLogo,
  classNames,
  companyLabelStyle,
  dateLabelStyle,
  jobLinkLabelStyle,
  postingLabelStyle,
  UserAvatar,
} from "#kit";
import { resolveJobPlatform } from "#lib/jobs/posting/platforms";
import { memberDisplayName } from "#lib/people/displayNames";
import type { GroupMember } from "#lib/records/groups";
import { useJobs } from "../../context";
import type { JobRowView } from "../rowView";
import { LoneChip, Nothing } from "./chips";
import { UsersLine } from "./icons";

/**
 * An empty label gives the dash here too, but inside the clipped element, so it keeps the date's
 * style.
 */
export function DateCell({ view }: { view: JobRowView }) {
  return (
    <Clipped className="tabular-nums" style={dateLabelStyle}>
      {view.createdLabel || "-"}
    </Clipped>
  );
}

function webAddress(url: string): string {
  return /^https?:\/\//i.test(url) ? url : `https://${url}`;
}

export function LinkCell({ view }: { view: JobRowView }) {
  const url = view.normalizedRowUrl;
  // Invalid comes before missing: the faulty text stays visible as plain text, so one can see what
  // to correct, and it never becomes a link.
  if (view.urlInvalid) {
    return (
      <span className="truncate text-danger" data-tooltip="Edit this row to fix the job URL.">
        {url}
      </span>
    );
  }
  // Neither invalid nor usable leaves nothing to link to.
  if (!view.urlOk) return <Nothing />;
  return (
    <a
      href={webAddress(url)}
      target="_blank"
      rel="noreferrer"
      data-tooltip={url}
      style={jobLinkLabelStyle}
      className="truncate underline-offset-3 hover:underline"
    >
      {url}
    </a>
  );
}

/** Says that somebody else published the job, and may alone change it. */
export function ForeignJobMark({ tooltip, className }: { tooltip?: string; className?: string }) {
  // The icon carries meaning here, so it has a role and a name for screen readers. The tooltip is
  // optional, and without it no data attribute is written.
  return (
    <UsersLine
      role="img"
      aria-label="Owned by another client"
      data-tooltip={tooltip}
      className={classNames("size-3.5! text-faint", className)}
    />
  );
}

/** The title opens the job, like a press anywhere in the row: so do the keys. */
export function PostingCell({ view }: { view: JobRowView }) {
  // Pressing the title stores the row's id as the one whose modal is open. Without a real title
  // the button still works: it shows the view's substitute label faintly, reads "Untitled job" and
  // has no tooltip.
  const { rows } = useJobs();
  return (
    <>
      <button
        type="button"
        onClick={() => rows.setModalRowId(view.row.id)}
        aria-label={view.hasRealJobTitle ? view.normalizedJobTitle : "Untitled job"}
        data-tooltip={view.hasRealJobTitle ? view.normalizedJobTitle : undefined}
        style={view.hasRealJobTitle ? postingLabelStyle : undefined}
        className={view.hasRealJobTitle ? "truncate font-[560]" : "text-faint"}
      >
        {view.postingLabel}
      </button>
      {!view.isOwnedByCurrentClient && <ForeignJobMark />}
    </>
  );
}

export function CompanyCell({ view }: { view: JobRowView }) {
  const company = view.normalizedCompanyName;
  // Whether the name is real is decided in the view. A substitute name must not reach the logo,
  // which is looked up by company and domain.
  if (!view.hasRealCompanyName) return <Nothing />;
  return (
    <>
      <CompanyLogo
        company={company}
        domain={view.row.companyDomain}
        size="xs"
        serverUrl={view.serverUrl}
        jobRowDomainOnly
      />
      <span className="truncate" style={companyLabelStyle} data-tooltip={company}>
        {company}
      </span>
    </>
  );
}

export function JobPlatformCell({ platform }: { platform: string }) {
  // Blank counts as "Others". A platform of two spaces gives the tooltip "Job platform: Others"
  // and the chip text "Other".
  const name = platform.trim() || "Others";
  return <LoneChip tooltip={`Job platform: ${name}`}>{name === "Others" ? "Other" : name}</LoneChip>;
}

/**
 * The platform is worked out from the row at each drawing, not read from the view.
 */
export function PlatformCell({ view }: { view: JobRowView }) {
  return <JobPlatformCell platform={resolveJobPlatform(view.row)} />;
}

/**
 * Takes plain values in place of a row view, so that an owner can be drawn where there is no table
 * row.
 */
export interface JobOwnerCellProps {
  ownerClientId: string | undefined;
  currentClientId: string;
  member: GroupMember | undefined;
  serverUrl: string;
  orgId: string;
}

export function JobOwnerCell({
  ownerClientId = "",
  currentClientId,
  member,
  serverUrl,
  orgId,
}: JobOwnerCellProps) {
  // The default for a missing id lets trim run without a check, and an id of spaces alone counts
  // as no owner.
  const clientId = ownerClientId.trim();
  if (!clientId) return <Nothing>—</Nothing>;
  // One's own id wins over the member's name. An owner who is not among the known members is named
  // from the id alone, and the spread of an undefined member below adds nothing.
  const name = clientId === currentClientId ? "You" : memberDisplayName(member ?? { clientId });
  return (
    <>
      <UserAvatar
        {...member}
        clientId={clientId}
        serverUrl={serverUrl}
        orgId={orgId}
        size="xs"
        title={name}
      />
      <span className="truncate" data-tooltip={name}>
        {name}
      </span>
    </>
  );
}

/**
 * Hands the owner id over untrimmed, since the cell above does the trimming and the fallback.
 */
export function OwnerCell({ view }: { view: JobRowView }) {
  return (
    <JobOwnerCell
      ownerClientId={view.row.ownerClientId}
      currentClientId={view.currentClientId}
      member={view.owner}
      serverUrl={view.serverUrl}
      orgId={view.orgId}
    />
  );
}
