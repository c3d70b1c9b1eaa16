import { useEffect } from "react";
import type { ShortcutId } from "~/packages/agreed/shortcuts.ts";
import { runCommandAt } from "~/pages/base/shortcuts/dispatch.ts";

/** What the buttons at a mouse's side do, by their numbers. */
const commands: Readonly<Record<number, readonly ShortcutId[]>> = {
  3: ["library.back", "app.back"],
  4: ["library.forward", "app.forward"],
};

/**
 * A mouse's own buttons lead through the places of the app, or through the folders of the Finder. The browser would go by
 * its history, which also has the steps within the pages that the agent makes.
 */
export function useMouseSteps(): void {
  useEffect(() => {
    const take = (event: MouseEvent): void => {
      const ids = commands[event.button];
      if (!ids) return;
      event.preventDefault();
      // Nothing changes below a dialog.
      if (event.type !== "mouseup" || document.querySelector(".dialog-backdrop")) return;
      // What a page in a frame has heard comes from the window itself.
      const target = event.target instanceof Element ? event.target : document.body;
      runCommandAt(target, ids);
    };
    const hearing = new AbortController();
    for (const type of ["mousedown", "mouseup"] as const)
      window.addEventListener(type, take, { capture: true, signal: hearing.signal });
    return () => hearing.abort();
  }, []);
}
