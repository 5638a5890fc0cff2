/*
 * Leads two buttons, the picture tile and the labelled one, to the same hidden file input. A
 * chosen file goes straight to `onFileSelected` and is not kept here. The tile changes only when
 * the caller passes a new `previewUrl`, and a refusal shows only when it passes an `error`.
 */
import { Upload, UserRound } from "lucide-react";
import { type ReactElement, useRef } from "react";
import { AVATAR_MIME_TYPES } from "#client/avatars";
import { Button } from "../actions/Button";
import { classNames } from "../classNames";
import { RequiredMark } from "../forms/Field";

interface AvatarPickerProps {
  /**
   * Null shows the placeholder and drops the spoken note that a picture is chosen.
   */
  previewUrl: string | null;
  label?: string;
  /**
   * The default names formats and a size, so it has to agree with the check that the caller makes.
   */
  helper?: string;
  /**
   * Adds the mark to the label and nothing more; the file input itself is not made required.
   */
  required?: boolean;
  disabled?: boolean;
  onFileSelected: (file: File) => void;
  error?: string | null;
  size?: "md" | "lg";
  /** While there is no picture. */
  placeholder?: ReactElement;
}

/** Chooses a picture; whoever uses it checks the file and shows the preview. */
export function AvatarPicker({
  previewUrl,
  label = "Avatar",
  helper = "JPEG, PNG, WebP, or GIF. Max 1 MB.",
  required = false,
  disabled = false,
  onFileSelected,
  error,
  size = "md",
  placeholder = <UserRound />,
}: AvatarPickerProps) {
  const chooser = useRef<HTMLInputElement>(null);
  // Browsers open the file chooser only in answer to a user's action, so this has to run directly
  // in the click handler, not after a wait.
  const choose = () => chooser.current?.click();
  return (
    <div>
      <p className="mb-1.5 flex gap-1.5 font-[520] text-muted text-s">
        {label}
        {required && <RequiredMark />}
      </p>
      <div className="flex items-center gap-4">
        <button
          type="button"
          aria-label="Choose avatar image"
          aria-description={previewUrl ? "A picture is chosen" : undefined}
          disabled={disabled}
          onClick={choose}
          className={classNames(
            "group relative grid shrink-0 place-items-center overflow-hidden rounded-l border border-edge bg-surface text-faint disabled:cursor-not-allowed disabled:opacity-45 [&>svg]:size-8!",
            size === "lg" ? "size-24" : "size-20",
          )}
        >
          {previewUrl ? (
            <img src={previewUrl} alt="" className="absolute inset-0 size-full object-cover" />
          ) : (
            placeholder
          )}
          <span className="absolute inset-x-0 bottom-0 bg-scrim py-1 text-on-tile text-xs opacity-0 transition-opacity group-enabled:group-hover:opacity-100 group-focus-visible:opacity-100">
            Change
          </span>
        </button>
        <div className="min-w-0">
          <Button size="s" icon={<Upload />} onClick={choose} disabled={disabled}>
            Upload photo
          </Button>
          <p className="mt-2 text-faint text-xs">{helper}</p>
        </div>
      </div>
      <input
        ref={chooser}
        type="file"
        hidden
        accept={AVATAR_MIME_TYPES.join(",")}
        disabled={disabled}
        onChange={({ target }) => {
          // The file is taken out before the value is emptied, because emptying it clears the
          // input's file list too. Without a choice `file` is undefined.
          const [file] = target.files ?? [];
          // Emptied, so that choosing the same file again is told again.
          target.value = "";
          // The input's `accept` only guides the chooser, so a file of another type can still
          // arrive here.
          if (file) onFileSelected(file);
        }}
      />
      {error && (
        <p role="alert" className="mt-2 text-danger text-xs">
          {error}
        </p>
      )}
    </div>
  );
}
