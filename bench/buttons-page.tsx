/*
 * Offers the document a function that draws buttons, either the component or plain elements with
 * the same classes, and times it. Each call makes a host and a root of its own and removes both,
 * so the next call starts from the same document.
 */
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { Button, buttonVariants } from "~/pages/ui/button.tsx";
import "~/pages/ui/styles.css";

declare global {
  /** Draws so many buttons, lays them out and takes them away. Gives the milliseconds of drawing. */
  var drawButtons: (kind: "ours" | "plain", count: number) => number;
}

globalThis.drawButtons = (kind, count) => {
  const host = document.body.appendChild(document.createElement("div"));
  const root = createRoot(host);
  const className = buttonVariants();
  const numbers = Array.from({ length: count }, (_, index) => index);
  const startedAt = performance.now();
  // Without flushSync, React would only schedule the drawing and the clock could stop before a
  // button exists.
  flushSync(() =>
    root.render(
      numbers.map((number) =>
        kind === "ours" ? (
          <Button key={number}>Save changes</Button>
        ) : (
          <button key={number} type="button" className={className}>
            Save changes
          </button>
        ),
      ),
    ),
  );
  // Asking for a box forces styles and layout to be worked out now, within the timed span.
  host.getBoundingClientRect();
  const ms = performance.now() - startedAt;
  root.unmount();
  host.remove();
  return ms;
};
