/*
 * Draws the form for a new channel: name, subtitle, visibility and, for a private channel, the
 * people to invite. The whole form is kept in the page's newChannel store; each field reads its
 * value there and patches its own key, and submitting calls page.createChannel. While the page is
 * busy the fields and buttons are locked and the dialog is given no way to close. A failure shows
 * as the store's error text under the fields.
 */
import type { KeyboardEvent } from "react";
import { Alert, Button, CheckboxControl, Dialog, Field, SelectMenu, TextInput, useStore } from "#kit";
import { chatDisplayName } from "#lib/people/displayNames";
import { CHAT_MAX_CHANNEL_NAME_CHARS, CHAT_MAX_DESCRIPTION_CHARS } from "#lib/records/chat";
import { patchStore } from "#lib/store";
import { useChatPage } from "../page/chatPage";
import { isInvitableMember } from "../people";
import { ChannelMark, ChatAvatar } from "../pieces";

const CHANNEL_VISIBILITY_OPTIONS = [
  { value: "global", label: "Public — everyone in the group", icon: <ChannelMark visibility="global" /> },
  {
    value: "restricted",
    label: "Private — invited members only",
    icon: <ChannelMark visibility="restricted" />,
  },
];

/** Escape closes the list of visibilities, and not the form around it. */
function holdEscape(event: KeyboardEvent): void {
  // The search starts at the element that has the focus and goes up through its ancestors. From
  // the name field it finds neither an expanded control nor a list box, so the key loses its
  // default action; from within an open list it finds one, and the key is left alone.
  if (
    event.key === "Escape" &&
    !(event.target as Element).closest('[aria-expanded="true"], [role="listbox"]')
  )
    event.preventDefault();
}

function Invitees({ disabled }: { disabled: boolean }) {
  const page = useChatPage();
  // Client ids, not people. They stay in the form when another visibility hides this list, so
  // going back to private shows the same boxes ticked.
  const invitees = useStore(page.newChannel, (form) => form.invitees);
  const people = useStore(page.mentionCandidates).filter((person) =>
    isInvitableMember(person, page.clientId),
  );
  // Builds a new array each time instead of changing the stored one. With a and b invited, ticking
  // c stores a, b, c, and unticking a then stores b, c. Duplicates do not arise, because a box can
  // be ticked only while its id is absent.
  const invite = (clientId: string, isInvited: boolean) =>
    patchStore(page.newChannel, {
      invitees: isInvited ? [...invitees, clientId] : invitees.filter((id) => id !== clientId),
    });
  return (
    <fieldset>
      <legend className="mb-1.5 font-[520] text-muted">Invite members</legend>
      <div className="max-h-56 overflow-y-auto rounded-[12px] border border-edge p-1">
        {people.length === 0 && <p className="px-2.5 py-2 text-faint">No members available to invite.</p>}
        {people.map((person) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the check box is the control
          <label
            key={person.clientId}
            className="flex h-10 items-center gap-2.5 rounded-[8px] px-2.5 hover:bg-surface"
          >
            <CheckboxControl
              checked={invitees.includes(person.clientId)}
              onChange={(isInvited) => invite(person.clientId, isInvited)}
              disabled={disabled}
              ariaLabel={`Invite ${chatDisplayName(person)}`}
            />
            <ChatAvatar person={person} />
            <span className="truncate">{chatDisplayName(person)}</span>
          </label>
        ))}
      </div>
    </fieldset>
  );
}

export function CreateChannelDialog() {
  const page = useChatPage();
  const { isOpen, name, description, visibility, error } = useStore(page.newChannel);
  const busy = useStore(page.view, (view) => view.isBusy);
  // Only the flag changes: what was typed stays in the store when the dialog is closed this way.
  const close = () => patchStore(page.newChannel, { isOpen: false });
  // The wrapper has no box of its own in the layout and is there to catch keys that bubble up from
  // the dialog. A name of blanks alone keeps the create button disabled. The visibility menu
  // stores "global" for any value other than "restricted", which also narrows the menu's value to
  // the two the form knows.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys of the dialog in it
    <div className="contents" onKeyDown={holdEscape}>
      <Dialog
        open={isOpen}
        title="Create a channel"
        description="Choose visibility and invite members for private channels."
        onClose={busy ? undefined : close}
        onSubmit={page.createChannel}
        actions={
          <>
            <Button kind="quiet" disabled={busy} onClick={close}>
              Cancel
            </Button>
            <Button kind="primary" type="submit" busy={busy} disabled={!name.trim()}>
              Create channel
            </Button>
          </>
        }
      >
        <div className="flex flex-col gap-4">
          <Field label="Name">
            <TextInput
              data-autofocus
              value={name}
              placeholder="e.g. resume-reviews"
              maxLength={CHAT_MAX_CHANNEL_NAME_CHARS}
              disabled={busy}
              onChange={(event) => patchStore(page.newChannel, { name: event.target.value })}
            />
          </Field>
          <Field label="Subtitle">
            <TextInput
              value={description}
              placeholder="What is this channel about?"
              maxLength={CHAT_MAX_DESCRIPTION_CHARS}
              disabled={busy}
              onChange={(event) => patchStore(page.newChannel, { description: event.target.value })}
            />
          </Field>
          <Field label="Visibility">
            <SelectMenu
              ariaLabel="Channel visibility"
              value={visibility}
              options={CHANNEL_VISIBILITY_OPTIONS}
              panelMinWidth={280}
              showAbbreviation={false}
              disabled={busy}
              onChange={(value) =>
                patchStore(page.newChannel, { visibility: value === "restricted" ? value : "global" })
              }
            />
          </Field>
          {visibility === "restricted" && <Invitees disabled={busy} />}
          {error && <Alert>{error}</Alert>}
        </div>
      </Dialog>
    </div>
  );
}
