/*
 * Puts Electron's dialogs, quit event and instance lock behind the plain functions that a refused
 * copy calls. Calling it also registers a before-quit listener.
 */
import { app, dialog, type Event } from "electron";
import { progressWindow } from "./progress-window.ts";
import type { CopySurfaces } from "./refuse-copy.ts";

/** The boxes and windows by which a refused copy explains itself. */
export function copySurfaces(): CopySurfaces {
  let insteadOfQuitting: (() => void) | undefined;
  // Until onQuit has set a handler, quitting goes through; after that each attempt is cancelled
  // and runs the handler instead. app.exit sends no before-quit, so exit still ends the app.
  app.on("before-quit", (event: Event) => {
    if (!insteadOfQuitting) return;
    event.preventDefault();
    insteadOfQuitting();
  });
  return {
    async ask(message, detail, action) {
      app.focus({ steal: true });
      const { response } = await dialog.showMessageBox({
        type: "warning",
        message,
        detail,
        buttons: [action, "Quit"],
        defaultId: 0,
        cancelId: 1,
      });
      return response === 0;
    },
    tell: (title, text) => dialog.showErrorBox(title, text),
    progress: progressWindow,
    onQuit: (run) => void (insteadOfQuitting = run),
    releaseLock: () => app.releaseSingleInstanceLock(),
    exit: () => app.exit(0),
  };
}
