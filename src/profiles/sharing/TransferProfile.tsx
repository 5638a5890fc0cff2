/*
 * Lets the user pick a new owner, asks for confirmation, saves the pending edits and then asks the
 * server to move the profile. The order matters: the transfer request goes out only after the save
 * has resolved, and the profile is closed only after the server has confirmed. Busy state belongs
 * to the parent, while the choice, the open dialog and the error are kept here.
 */
import { useState } from "react";
import { callServer } from "#client/backend/callServer";
import { publishToast } from "#client/ui/toastBus";
import { Alert, Button, ConfirmDialog, SelectMenu } from "#kit";
import { userFacingError } from "#lib/backend/errors";
import { memberDisplayName } from "#lib/people/displayNames";
import { useAnswer } from "../../kit/useAnswer";
import { useProfiles } from "../context";
import { closeProfile, type EditedProfile, isUnsaved, saveProfile } from "../editing";
import { ProfileField } from "../editor/fields";
import { fetchProfileShareableUsers, type SharedProfile } from "./sharingRequests";

/**
 * Sent as the query's limit. The menu is built from that one answer, with no further page
 * requested.
 */
const MOST_CANDIDATES = 100;
/**
 * For a request that succeeded but whose answer doesn't confirm the transfer; thrown failures get
 * their own text.
 */
const NOT_TRANSFERRED = "Profile ownership was not transferred. Reload the app and try again.";

interface TransferProfileProps extends SharedProfile {
  edited: EditedProfile;
  profileName: string;
  busy: boolean;
  onBusyChange: (busy: boolean) => void;
}

/** Gives the profile to somebody else, with all that was edited. */
export function TransferProfile({
  edited,
  serverUrl,
  clientId,
  profileId,
  profileName,
  busy,
  onBusyChange,
}: TransferProfileProps) {
  const inputs = useProfiles();
  // An empty string means that nobody is chosen, which keeps the transfer button disabled.
  const [ownerId, setOwnerId] = useState("");
  const [isAsking, setAsking] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Without an answer there is nobody to choose, which says enough.
  const { value } = useAnswer({
    about: profileId,
    ask: () =>
      fetchProfileShareableUsers(
        { serverUrl, clientId, profileId },
        { limit: MOST_CANDIDATES, forTransfer: true },
      ),
    onReturn: inputs.onReturn,
  });
  // Empty until there is an answer, which also disables the menu.
  const candidates = value ?? [];
  const owner = candidates.find((member) => member.clientId === ownerId);
  // The fallback keeps the dialog title and the toast readable when the chosen id isn't among the
  // candidates.
  const ownerName = owner ? memberDisplayName(owner) : "the selected member";

  // The list of profiles is refreshed without waiting, so the form doesn't stay busy for it.
  const leave = () => {
    publishToast({ message: `Profile ownership transferred to ${ownerName}.`, variant: "success" });
    closeProfile(inputs, profileId);
    void inputs.profiles.refreshProfiles();
  };

  // Closes the dialog and clears the last error first, so that a retry starts without the old
  // message.
  const transfer = async () => {
    setAsking(false);
    setError(null);
    onBusyChange(true);
    try {
      // If this rejects, the catch below shows the reason and no transfer is requested.
      await saveProfile(inputs, profileId);
      const { transferred } = await callServer({ serverUrl, clientId }, "POST /api/profiles/:id/transfer", {
        id: profileId,
        body: { targetClientId: ownerId },
      });
      // Only a literal true counts; a missing or different value leaves the profile open with an
      // error.
      if (transferred === true) leave();
      else setError(NOT_TRANSFERRED);
    } catch (failure) {
      // The second fallback covers an empty message, which would otherwise leave the alert hidden.
      setError(userFacingError(failure, "Could not transfer profile.") || "Could not transfer profile.");
    } finally {
      // Runs after success, refusal and failure alike; without it the whole sharing panel would
      // stay disabled.
      onBusyChange(false);
    }
  };

  return (
    <div className="flex flex-col gap-3">
      {error && <Alert>{error}</Alert>}
      <div className="flex flex-wrap items-end gap-3">
        <ProfileField label="New owner" className="w-80 max-w-full">
          <SelectMenu
            value={ownerId}
            options={candidates.map((member) => ({
              value: member.clientId,
              label: memberDisplayName(member),
            }))}
            placeholder="Select a team member"
            ariaLabel="Transfer profile ownership"
            disabled={busy || candidates.length === 0}
            onChange={setOwnerId}
          />
        </ProfileField>
        <Button kind="danger" disabled={!ownerId} busy={busy} onClick={() => setAsking(true)}>
          Transfer profile
        </Button>
      </div>
      <ConfirmDialog
        open={isAsking}
        danger
        title={`Transfer ownership of "${profileName}" to ${ownerName}?`}
        confirmLabel="Transfer profile"
        onConfirm={transfer}
        onCancel={() => setAsking(false)}
      >
        You will lose owner controls unless they share it back.
        {isUnsaved(edited) && " Your unsaved changes are saved first."}
      </ConfirmDialog>
    </div>
  );
}
