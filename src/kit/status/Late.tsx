import { type ComponentType, type ReactNode, useEffect, useState } from "react";
import { FaultBoundary } from "./FaultBoundary";
import { ErrorState } from "./StateMessage";

type Load<Props> = () => Promise<ComponentType<Props>>;

/** How the browser and the build's own loader say that a file is not there. */
const isFileGone = (failure: unknown) =>
  /dynamically imported module|preload CSS/.test(failure instanceof Error ? failure.message : "");

/**
 * A component whose code is fetched when it is first drawn. React's own `lazy` would hold it back for 300 ms, though
 * it comes from the disk at once.
 */
export function late<Props extends object>(load: Load<Props>, placeholder: ReactNode = null) {
  let known: { Component: ComponentType<Props> } | null = null;
  const preload = async () => {
    known ??= { Component: await load() };
    return known;
  };

  // biome-ignore lint/correctness/noComponentHookFactories: it is called where a module loads, never while drawing.
  function Late(props: Props) {
    const [, setLoaded] = useState(known);
    const [failure, setFailure] = useState<unknown>(null);
    const isMissing = !known && !failure;
    useEffect(() => {
      if (isMissing) preload().then(setLoaded, (error) => setFailure(error ?? true));
    }, [isMissing]);
    if (known) {
      return (
        <FaultBoundary>
          <known.Component {...props} />
        </FaultBoundary>
      );
    }
    if (!failure) return placeholder;
    // The page lies on this disk, and the files of its last build but one have gone.
    if (isFileGone(failure))
      return <ErrorState title="Kestrova was updated. Quit it and start it again." className="m-auto" />;
    return (
      <ErrorState
        title="This part of Kestrova could not be loaded."
        onRetry={() => setFailure(null)}
        className="m-auto"
      />
    );
  }
  return Object.assign(Late, { preload });
}
