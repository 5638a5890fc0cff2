import { KeyRound, Lock, LockOpen } from "lucide-react";
import { useEffect, useState } from "react";
import { Alert, Button, Dialog, IconButton, TextInput, useStore } from "#kit";
import { onChange } from "#lib/store";
import { LOCK_FORMS, type LockForm, type Passwords } from "./lockForms";
import type { PromptLibrary } from "./promptsInputs";

/** The person's own lock against edits by accident. Tailoring goes on while it is shut. */
export function PromptLockButtons({ library }: { library: PromptLibrary }) {
  const { gptPromptLock: lock, gptPromptSessionUnlocked: isUnlocked } = useStore(library);
  const [form, setForm] = useState<LockForm | null>(null);

  useEffect(
    () =>
      onChange(library, (state, before) => {
        const isAsked = state.promptUnlockRequestToken !== before.promptUnlockRequestToken;
        if (isAsked && state.gptPromptLock && !state.gptPromptSessionUnlocked) setForm(LOCK_FORMS.unlock);
      }),
    [library],
  );

  // One button through all states, so that the focus has somewhere to return to.
  const main = !lock
    ? { label: "Lock prompts", icon: <Lock />, onClick: () => setForm(LOCK_FORMS.set) }
    : isUnlocked
      ? { label: "Lock again", icon: <Lock />, onClick: () => library.setSessionUnlocked(false) }
      : { label: "Unlock prompts", icon: <LockOpen />, onClick: library.requestPromptUnlock };

  return (
    <>
      <IconButton {...main} />
      {lock && isUnlocked && (
        <IconButton label="Change password" icon={<KeyRound />} onClick={() => setForm(LOCK_FORMS.change)} />
      )}
      {form && <PromptDialogFrame form={form} library={library} onClose={() => setForm(null)} />}
    </>
  );
}

interface PromptDialogFrameProps {
  form: LockForm;
  library: PromptLibrary;
  onClose(): void;
}

function PromptDialogFrame({ form, library, onClose }: PromptDialogFrameProps) {
  const [typed, setTyped] = useState<Passwords>({ current: "", password: "", confirmation: "" });
  const [error, setError] = useState<string>();
  const [isBusy, setBusy] = useState(false);
  const submit = async () => {
    setError(undefined);
    setBusy(true);
    const problem = await form.submit(typed, library);
    setBusy(false);
    if (problem) setError(problem);
    else onClose();
  };

  return (
    <Dialog
      open
      title={form.title}
      description={form.warning}
      onClose={onClose}
      onSubmit={submit}
      className="w-90"
      actions={
        <Button kind="primary" type="submit" busy={isBusy}>
          {form.button}
        </Button>
      }
    >
      <div className="flex flex-col gap-2.5 pt-1">
        {form.fields.map(([field, placeholder]) => (
          <TextInput
            key={field}
            data-autofocus
            type="password"
            autoComplete="off"
            aria-label={placeholder}
            placeholder={placeholder}
            value={typed[field]}
            onChange={({ target }) => setTyped({ ...typed, [field]: target.value })}
          />
        ))}
        {error && <Alert>{error}</Alert>}
      </div>
    </Dialog>
  );
}
