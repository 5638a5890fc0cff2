import { UserPlus } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { Alert, Button, Clipped, Dialog, SearchField, Spinner, useStore } from "#kit";
import { memberDisplayName } from "#lib/people/displayNames";
import type { ChatMember } from "#lib/records/chat";
import type { Project } from "#lib/records/projects";
import { ChatAvatar } from "../../pieces";
import { projectShareDisplayName } from "../model/labels";
import { useProjectsPage } from "../page/projectsPage";
import { PROJECT_DIALOG_LAYER } from "./DialogError";
import { createSharing } from "./sharing";

/** For one project: another one needs another `key`. */
export function ShareProjectDialog({
  open,
  onClose,
  project,
}: {
  open: boolean;
  onClose(): void;
  project: Project;
}) {
  const { ask } = useProjectsPage();
  const [sharing] = useState(() => createSharing(ask, project.id));
  const { shares, teammates, search, isWorking, error } = useStore(sharing.state);
  useEffect(() => (open ? sharing.open() : undefined), [open, sharing]);
  return (
    <Dialog
      open={open}
      title="Share project"
      description={project.name}
      zIndexClass={PROJECT_DIALOG_LAYER}
      onClose={onClose}
    >
      {error && <Alert className="mb-4">{error}</Alert>}
      <section aria-label="People with access">
        <h3 className="mb-1 font-[520] text-muted">People with access</h3>
        <People empty="Only you can access this project right now.">
          {shares?.map((share) => (
            <PersonRow
              key={share.collaboratorClientId}
              person={share.collaborator ?? { clientId: share.collaboratorClientId }}
              name={projectShareDisplayName(share)}
            >
              <Button
                kind="quiet"
                size="s"
                disabled={isWorking}
                onClick={() => sharing.revoke(share.collaboratorClientId)}
              >
                Remove
              </Button>
            </PersonRow>
          ))}
        </People>
      </section>
      <section aria-label="Add teammates" className="mt-4 min-h-44">
        <h3 className="mb-2 font-[520] text-muted">Add teammates</h3>
        <SearchField
          data-autofocus
          placeholder="Search by name or email"
          value={search}
          onChange={sharing.searchFor}
          className="mb-2"
        />
        <People empty="No teammates match your search.">
          {teammates?.map((person) => (
            <PersonRow key={person.clientId} person={person} name={memberDisplayName(person)}>
              <Button size="s" icon={<UserPlus />} disabled={isWorking} onClick={() => sharing.grant(person)}>
                Share
              </Button>
            </PersonRow>
          ))}
        </People>
      </section>
    </Dialog>
  );
}

/** Without rows while they load. */
function People({ empty, children }: { empty: string; children: ReactNode[] | undefined }) {
  if (children?.length) return <ul>{children}</ul>;
  return (
    <p role="status" className="flex h-11 items-center gap-2 text-faint">
      {!children && <Spinner />}
      {children ? empty : "Loading…"}
    </p>
  );
}

function PersonRow({ person, name, children }: { person: ChatMember; name: string; children: ReactNode }) {
  return (
    <li aria-label={name} className="flex h-11 items-center gap-2.5">
      <ChatAvatar person={person} size="xs" />
      <Clipped className="flex-1">{name}</Clipped>
      {children}
    </li>
  );
}
