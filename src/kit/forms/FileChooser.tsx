import { type ComponentProps, type ReactNode, useRef } from "react";

interface FileChooserProps extends Pick<ComponentProps<"input">, "accept" | "multiple" | "aria-label"> {
  onChoose(files: File[]): void;
  /** The button that opens it. */
  children(open: () => void): ReactNode;
}

/** The system's dialog for files, behind a button of our own. */
export function FileChooser({ onChoose, children, ...input }: FileChooserProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={chooser}
        type="file"
        hidden
        {...input}
        onChange={({ target }) => {
          if (target.files?.length) onChoose([...target.files]);
          // Or the same file could not be chosen again.
          target.value = "";
        }}
      />
      {children(() => chooser.current?.click())}
    </>
  );
}
