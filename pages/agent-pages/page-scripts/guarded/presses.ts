import { confirmCountsMs } from "../../protocol/limits.ts";
import { notify } from "./app-port.ts";
import { getterOf, methodOf } from "./natives.ts";

// A page acts for the person only when the person has just pressed something in it. The frame's host sees to that; here
// whoever wrote the page is told.

const activation = navigator.userActivation;
const isActiveNow = getterOf(UserActivation.prototype, "isActive");
const clock = performance;
const now = methodOf(Performance.prototype, "now") as (target: Performance) => number;
const Refusal = DOMException;
let confirmedAt = -Infinity;
let hasOpened = false;

for (const type of ["pointerdown", "keydown"])
  addEventListener(type, ({ isTrusted }) => isTrusted && (hasOpened = false), { capture: true });
addEventListener("pointerdown", ({ isTrusted }) => isTrusted && notify("ui/press", {}), { capture: true });

/** Fails without a press. The answer to a question of the app's counts as one, as that press never reaches the page. */
export function needPress(method: string): void {
  const wasConfirmed = now(clock) - confirmedAt < confirmCountsMs;
  confirmedAt = -Infinity;
  if (!isActiveNow(activation) && !wasConfirmed)
    throw notAllowed(`${method} runs only from the person's click or key press`);
}

/** A press counts for seconds, in which a page could open many files. */
export function needPressToOpen(): void {
  if (hasOpened) throw notAllowed("zumo.open opens one file for each click or key press");
  const isActive = isActiveNow(activation);
  needPress("zumo.open");
  hasOpened = isActive;
}

export function confirmed(): void {
  confirmedAt = now(clock);
  hasOpened = false;
}

function notAllowed(message: string): DOMException {
  return new Refusal(message, "NotAllowedError");
}
