import { notify } from "./app-port.ts";
import { getterOf, methodOf } from "./natives.ts";

// A page that hands the focus to and fro without end would stop the whole app: all windows of a browser wait while the
// focus moves. No person goes in and out so often, each time soon after the last.

const mostVisits = 20;
const visitsWithinMs = 1000;

const clock = performance;
const now = methodOf(Performance.prototype, "now") as (target: Performance) => number;
const targetOf = getterOf(Event.prototype, "target");
const rootElementOf = getterOf(Document.prototype, "documentElement");
const remove = methodOf(Element.prototype, "remove");

let visits = 0;
let lastVisit = -Infinity;

addEventListener("focus", countVisit, { capture: true });

function countVisit(event: Event): void {
  if (targetOf(event) !== window) return;
  const time = now(clock);
  visits = time - lastVisit < visitsWithinMs ? visits + 1 : 1;
  lastVisit = time;
  if (visits <= mostVisits) return;
  // The app closes the page, but would hear of it only after all that the page does in one go.
  const root = rootElementOf(document);
  if (root) remove(root);
  if (visits === mostVisits + 1) notify("ui/flicker", {});
}
