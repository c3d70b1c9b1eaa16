import { type ComponentType, type ReactNode, useSyncExternalStore } from "react";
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
  let outcome: { readonly Body: ComponentType<Props> } | { readonly error: unknown } | undefined;
  let isStarted = false;
  const start = async () => {
    if (isStarted) return;
    isStarted = true;
    try {
      outcome = { Body: await load() };
    } catch (error) {
      outcome = { error };
    }
    listeners.tell();
  };
  const subscribe = (listener: () => void) => {
    void start();
    return listeners.add(listener);
  };

  function Later({ meanwhile, ...props }: Props & Meanwhile) {
    const known = useSyncExternalStore(
      subscribe,
      () => outcome,
      () => undefined,
    );
    if (!known) return meanwhile;
    // Whoever shows what failed around it tells of this, too.
    if ("error" in known) throw known.error;
    return <known.Body {...(props as unknown as Props)} />;
  }
  return Object.assign(Later, { preload: () => void start() });
}
