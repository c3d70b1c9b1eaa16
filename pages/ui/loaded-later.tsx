import { type ComponentType, type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import { createListeners } from "~/pages/base/listeners.ts";

interface Meanwhile {
  /** Stands in its place until its code is there. */
  readonly meanwhile?: ReactNode;
}

type LoadedLater<Props> = ComponentType<Props & Meanwhile> & {
  /** Gets the code ahead of its first use. */
  readonly preload: () => void;
};

/**
 * A component whose code comes once it is drawn, and that then shows at once. What waits by React's own `lazy` is held
 * back for a third of a second.
 */
export function loadedLater<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): LoadedLater<Props> {
  const listeners = createListeners();
  let body: ComponentType<Props> | undefined;
  let loading: Promise<void> | undefined;
  const start = (): Promise<void> => {
    loading ??= load().then(
      (loaded) => {
        body = loaded;
        listeners.tell();
      },
      (error: unknown) => {
        // Whoever needs it next tries again.
        loading = undefined;
        throw error;
      },
    );
    return loading;
  };

  function Later({ meanwhile, ...props }: Props & Meanwhile) {
    const [failure, setFailure] = useState<{ readonly error: unknown }>();
    const Body = useSyncExternalStore(
      listeners.add,
      () => body,
      () => undefined,
    );
    useEffect(() => {
      if (!body) start().catch((error: unknown) => setFailure({ error }));
    }, []);
    // Whoever shows what failed around it tells of this, too.
    if (failure) throw failure.error;
    return Body ? <Body {...(props as unknown as Props)} /> : meanwhile;
  }
  return Object.assign(Later, { preload: () => void start().catch(() => undefined) });
}
