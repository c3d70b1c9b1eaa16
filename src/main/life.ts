/** Where the app stands between its start and its end. Whoever may open, start or end something asks here first. */
export interface AppLife {
  /** Not while an update is put in place of the app. */
  readonly mayOpenWindows: () => boolean;
  /** What ends now stays ended. */
  readonly isQuitting: () => boolean;
  /** The app is about to quit, as far as its pages let it. */
  readonly quit: () => void;
  /** A page refused to go, which ends every attempt to quit. */
  readonly stay: () => void;
  /** An update is put in place; the result ends that, for one that fails. */
  readonly update: () => () => void;
  /** Hears of each attempt to quit that came to nothing. */
  readonly onStay: (listener: () => void) => void;
}

export function appLife(): AppLife {
  let quitting = false;
  let update: object | undefined;
  const listeners: (() => void)[] = [];
  return {
    mayOpenWindows: () => !update,
    isQuitting: () => quitting,
    quit: () => void (quitting = true),
    stay() {
      if (!quitting) return;
      quitting = false;
      for (const listener of listeners) listener();
    },
    update() {
      const own = {};
      update = own;
      return () => {
        // A later update may have taken over.
        if (update === own) update = undefined;
      };
    },
    onStay: (listener) => void listeners.push(listener),
  };
}

interface LastEvent {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
}

interface Quitting {
  on(event: "will-quit", listener: (event: LastEvent) => void): unknown;
  quit(): void;
}

/**
 * Puts off the end of the app until `finish` is done. Whoever has opened it again by then stays. It comes before whatever
 * else acts on the end, which may look whether it was put off.
 */
export function finishFirst(
  app: Quitting,
  life: AppLife,
  finish: () => Promise<void>,
  isOpen: () => boolean,
): void {
  let isFinished = false;
  life.onStay(() => void (isFinished = false));
  app.on("will-quit", (event) => {
    if (isFinished) return;
    event.preventDefault();
    void finish().then(() => {
      if (isOpen()) {
        life.stay();
        return;
      }
      isFinished = true;
      app.quit();
    });
  });
}

interface Restarting extends Quitting {
  relaunch(): void;
}

/**
 * Gives what quits the app and starts it again. The new start is ordered only once nothing can hold up the end:
 * whoever stays, and quits later, has quit.
 */
export function restarter(app: Restarting, life: AppLife): () => void {
  let isWanted = false;
  life.onStay(() => void (isWanted = false));
  app.on("will-quit", (event) => {
    if (isWanted && !event.defaultPrevented) app.relaunch();
  });
  return () => {
    isWanted = true;
    app.quit();
  };
}
