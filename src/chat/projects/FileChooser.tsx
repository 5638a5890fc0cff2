import { type ReactNode, useRef } from "react";
import { ACCEPTED_FILES } from "./model/files";

interface FileChooserProps {
  multiple?: boolean;
  onChoose(files: File[]): void;
  /** The button that opens it. */
  children(open: () => void): ReactNode;
}

export function FileChooser({ multiple, onChoose, children }: FileChooserProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={chooser}
        type="file"
        hidden
        multiple={multiple}
        accept={ACCEPTED_FILES}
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
