/*
 * Draws who has access to a profile as a table, with a row for each teammate and a column for each
 * permission. Header and rows both go through SHARE_PERMISSION_ROWS, which keeps the switches
 * under their headings. The table keeps no state: a switch or the Revoke button reports to the
 * parent, and the change shows once new entries come in.
 */
import { Button, Clipped, HeaderCell, Switch, Table, TableCell, TableRow, UserAvatar } from "#kit";
import { memberDisplayName } from "#lib/people/displayNames";
import { memberRoleLabel } from "#lib/people/groupRoles";
import { hasSharePermission, roleShareCapabilities, toggleSharePermission } from "#lib/profiles/shares";
import type { ProfileShareEntry, SharePermissions } from "#lib/records/profiles";
import {
  countSharePermissions,
  getShareRestrictionMessage,
  SHARE_PERMISSION_ROWS,
  type SharePermissionRow,
  visibleSharePermissionRows,
} from "./permissionRows";

interface ProfileAccessTableProps {
  entries: readonly ProfileShareEntry[];
  serverUrl: string;
  managerClientId?: string;
  /**
   * One flag for the whole table: while it is set, the switches and Revoke buttons of all rows are
   * held, not just those of the teammate being changed.
   */
  busy: boolean;
  /**
   * Receives the full set of permissions after the change, not the one that was switched.
   */
  onUpdatePermissions: (clientId: string, permissions: SharePermissions) => void;
  onRevoke: (clientId: string) => void;
}

/**
 * Rows are keyed by the collaborator's client id, so a teammate may occur just once in the
 * entries.
 */
export function ProfileAccessTable({ entries, ...table }: ProfileAccessTableProps) {
  return (
    <div className="-mx-4 overflow-x-auto">
      <Table>
        <thead>
          <tr>
            <HeaderCell className="min-w-56">Teammate</HeaderCell>
            {SHARE_PERMISSION_ROWS.map(({ key, label, hint }) => (
              <HeaderCell
                key={key}
                data-tooltip={hint}
                className="w-24 min-w-20 whitespace-normal! leading-tight"
              >
                {label}
              </HeaderCell>
            ))}
            <HeaderCell className="text-right">Actions</HeaderCell>
          </tr>
        </thead>
        <tbody>
          {entries.map((entry) => (
            <AccessRow key={entry.collaboratorClientId} entry={entry} {...table} />
          ))}
        </tbody>
      </Table>
    </div>
  );
}

function AccessRow({
  entry: { collaboratorClientId: clientId, collaboratorRole: role, collaborator, permissions },
  serverUrl,
  managerClientId,
  busy,
  onUpdatePermissions,
  onRevoke,
}: Omit<ProfileAccessTableProps, "entries"> & { entry: ProfileShareEntry }) {
  // An entry can come without the collaborator's details; the client id then stands in, also in
  // the labels for screen readers.
  const name = collaborator ? memberDisplayName(collaborator) : clientId;
  const roleLabel = role ? memberRoleLabel(role, clientId, managerClientId) : "Team member";
  // The total is counted against what the role can have, so it may differ between teammates.
  const { enabled, allowed } = countSharePermissions(permissions, roleShareCapabilities(role));
  const visible = visibleSharePermissionRows(permissions);

  // Draws one cell: a dash where the permission does not apply, otherwise a switch that may be
  // locked with a reason.
  const drawSwitch = (row: SharePermissionRow) => {
    // Compares by identity, so visibleSharePermissionRows has to return the very objects of
    // SHARE_PERMISSION_ROWS and not copies. The dash keeps the cell, and with it the columns, in
    // place.
    if (!visible.includes(row)) return <span className="text-faint">-</span>;
    const { key, label, hint } = row;
    // View itself is exempt; otherwise nobody could turn it on again once it was off.
    const needsView = key !== "canView" && !permissions.canView && "Enable View first";
    // A limit of the role is named before the missing View, since turning View on would not lift
    // it. If the role allows the permission but View is off, the switch is locked and its tooltip
    // reads "Enable View first".
    const restriction = getShareRestrictionMessage(role, key) || needsView;
    // The tooltip sits on the wrapper and not on the switch, which may be disabled just when the
    // reason matters.
    return (
      <span data-tooltip={restriction || hint} className="inline-flex">
        <Switch
          size="sm"
          aria-label={`${label} for ${name}`}
          checked={hasSharePermission(permissions, key)}
          disabled={busy || Boolean(restriction)}
          onCheckedChange={(isOn) =>
            onUpdatePermissions(clientId, toggleSharePermission(permissions, key, isOn))
          }
        />
      </span>
    );
  };

  return (
    <TableRow>
      <TableCell className="h-15!">
        <span className="flex items-center gap-3">
          <UserAvatar {...collaborator} clientId={clientId} serverUrl={serverUrl} size="sm" shape="rounded" />
          <span className="min-w-0">
            <Clipped className="font-[560]">{name}</Clipped>
            <span className="block text-faint text-xs tabular-nums">
              {roleLabel} · {enabled} of {allowed} permissions on
            </span>
          </span>
        </span>
      </TableCell>
      {SHARE_PERMISSION_ROWS.map((row) => (
        <TableCell key={row.key}>{drawSwitch(row)}</TableCell>
      ))}
      <TableCell className="text-right">
        <Button
          size="s"
          kind="danger"
          busy={busy}
          aria-label={`Revoke access for ${name}`}
          onClick={() => onRevoke(clientId)}
        >
          Revoke
        </Button>
      </TableCell>
    </TableRow>
  );
}
