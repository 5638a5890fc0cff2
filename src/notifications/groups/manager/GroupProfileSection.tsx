import { UsersRound } from "lucide-react";
import { useState } from "react";
import { readAvatarPreview, validateAvatarFile } from "#client/avatars";
import { AvatarPicker, Button, Field, Section, TextInput, useGroupAvatar } from "#kit";
import { apiErrorMessage } from "#lib/backend/errors";
import type { Group } from "#lib/records/groups";
import { type GroupProfileForm, saveGroupProfile } from "./managerActions";
import { useEdits } from "./useEdits";
import type { GroupTools } from "./useGroupManagement";

export function GroupProfileSection({ group, isBusy, perform }: GroupTools & { group: Group }) {
  const { id, name, subtitle, avatarUrl, updatedAt } = group;
  const icon = useGroupAvatar({ orgId: id, avatarUrl, updatedAt });
  const { form, edits, edit, forgetEdits } = useEdits<GroupProfileForm>({
    name,
    subtitle: subtitle ?? "",
    icon: null,
  });
  const [preview, setPreview] = useState<string | null>(null);
  const [iconError, setIconError] = useState<string | null>(null);

  const chooseIcon = async (file: File) => {
    const fault = validateAvatarFile(file);
    setIconError(fault);
    if (fault) return;
    try {
      setPreview(await readAvatarPreview(file));
      edit({ icon: file });
    } catch (error) {
      setIconError(apiErrorMessage(error, "Could not read image."));
    }
  };

  return (
    <Section title="Group profile" description="Name, subtitle, and icon shown across the workspace.">
      <form
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          setIconError(null);
          perform(saveGroupProfile(id, edits), () => {
            forgetEdits();
            setPreview(null);
          });
        }}
      >
        <AvatarPicker
          label="Group icon"
          placeholder={<UsersRound />}
          size="lg"
          previewUrl={preview ?? icon.avatarUrl}
          error={iconError}
          disabled={isBusy}
          onFileSelected={chooseIcon}
        />
        <div className="grid gap-4 sm:grid-cols-2">
          <Field label="Display name">
            <TextInput value={form.name} onChange={(event) => edit({ name: event.target.value })} />
          </Field>
          <Field label="Subtitle">
            <TextInput
              value={form.subtitle}
              placeholder="Shown under the group name"
              onChange={(event) => edit({ subtitle: event.target.value })}
            />
          </Field>
        </div>
        <Button type="submit" className="self-start" disabled={isBusy}>
          Save profile
        </Button>
      </form>
    </Section>
  );
}
