/*
 * Shows who is signed in, with their photo, the password form and the way to sign out. A new photo
 * is checked on the device, read once for the preview and once for the request, and sent. Only
 * when the server has answered with a profile do the preview and the session change, so a failed
 * upload leaves the old photo in view.
 */
import { LogOut } from "lucide-react";
import { useState } from "react";
import { encodeAvatarFile, readAvatarPreview, validateAvatarFile } from "#client/avatars";
import { callServer } from "#client/backend/callServer";
import { patchAuthSession } from "#client/backend/session";
import { Alert, AvatarPicker, Button, Section, Spinner, useOwnAvatar } from "#kit";
import { apiErrorMessage } from "#lib/backend/errors";
import type { AuthSession } from "#lib/records/session";
import { PasswordForm } from "./PasswordForm";

export function AccountSettingsSection({ person, onSignOut }: { person: AuthSession; onSignOut(): void }) {
  // Empty strings fall through like missing values: without a full name the email stands in, and
  // without an email the username, which then fills the email line as well.
  const { fullName, email, username, serverUrl } = person;
  return (
    <>
      <Section title="Account">
        <ProfilePhoto person={person} />
        <p className="mt-4">
          Signed in as <span className="font-[620]">{fullName || email || username}</span>
        </p>
        <p className="text-muted">Email: {email || username}</p>
      </Section>
      <PasswordForm serverUrl={serverUrl} />
      <Button icon={<LogOut />} className="self-start" onClick={() => onSignOut()}>
        Sign out
      </Button>
    </>
  );
}

function ProfilePhoto({ person }: { person: AuthSession }) {
  const { serverUrl, fullName } = person;
  const { avatarUrl } = useOwnAvatar(person);
  // Goes before the avatar's own URL once an upload has succeeded, until another one replaces it
  // or the component unmounts.
  const [preview, setPreview] = useState<string | null>(null);
  const [isUploading, setUploading] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [isUpdated, setUpdated] = useState(false);

  const upload = async (file: File) => {
    setUpdated(false);
    const fault = validateAvatarFile(file);
    // Also clears the error of the attempt before when this file has no fault.
    setError(fault);
    if (fault) return;
    setUploading(true);
    try {
      const chosen = await readAvatarPreview(file);
      const body = { avatar: await encodeAvatarFile(file) };
      const { profile } = await callServer({ serverUrl }, "PATCH /api/auth/profile", { body });
      // An answer without a profile goes the way of a failed request, into the catch below, before
      // preview or session are touched.
      if (!profile) throw new Error();
      setPreview(chosen);
      patchAuthSession({
        fullName: profile.full_name || fullName,
        hasAvatar: profile.has_avatar,
        avatarUpdatedAt: profile.updated_at,
      });
      setUpdated(true);
    } catch (failure) {
      setError(apiErrorMessage(failure, "Could not update avatar."));
    }
    // Reached after success and failure alike, as the catch does not throw again; otherwise the
    // picker would stay disabled.
    setUploading(false);
  };

  return (
    <>
      <AvatarPicker
        label="Profile photo"
        size="lg"
        previewUrl={preview ?? avatarUrl}
        error={error}
        disabled={isUploading}
        onFileSelected={upload}
      />
      {isUploading && (
        <p className="mt-3 flex items-center gap-2 text-muted">
          <Spinner /> Uploading avatar…
        </p>
      )}
      {isUpdated && (
        <Alert tone="success" className="mt-3">
          Avatar updated.
        </Alert>
      )}
    </>
  );
}
