import { type ComponentType, type ReactNode, useEffect, useState } from "react";
import { FaultBoundary } from "./FaultBoundary";
import { ErrorState } from "./StateMessage";

type Load<Props> = () => Promise<ComponentType<Props>>;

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
    const [hasFailed, setHasFailed] = useState(false);
    const isMissing = !known && !hasFailed;
    useEffect(() => {
      if (isMissing) preload().then(setLoaded, () => setHasFailed(true));
    }, [isMissing]);
    if (known) {
      return (
        <FaultBoundary>
          <known.Component {...props} />
        </FaultBoundary>
      );
    }
    if (!hasFailed) return placeholder;
    return (
      <ErrorState
        title="This part of Kestrova could not be loaded."
        onRetry={() => setHasFailed(false)}
        className="m-auto"
      />
    );
  }
  return Object.assign(Late, { preload });
}
