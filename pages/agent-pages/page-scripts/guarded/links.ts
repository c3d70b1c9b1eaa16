import { notify } from "./app-port.ts";
import { attributeOf, ELEMENT_NODE, findAll, findById, localNameOf, matches, typeOf } from "./elements.ts";
import { getterOf, methodOf, replaceNative } from "./natives.ts";

// Nothing pressed in a page opens a tab or a download, or leads the frame away from the page.

const linkSelector = "a, area";
const controlSelector = "input, select, textarea, label, button, summary";

const listen = methodOf(EventTarget.prototype, "addEventListener");
const cancel = methodOf(Event.prototype, "preventDefault");
const pathOf = methodOf(Event.prototype, "composedPath") as (event: Event) => readonly EventTarget[];
const modifiers = [
  getterOf(MouseEvent.prototype, "metaKey"),
  getterOf(MouseEvent.prototype, "ctrlKey"),
  getterOf(MouseEvent.prototype, "shiftKey"),
  getterOf(MouseEvent.prototype, "altKey"),
];
const buttonOf = getterOf(MouseEvent.prototype, "button");
const typeOfEvent = getterOf(Event.prototype, "type");
const rootOf = methodOf(Node.prototype, "getRootNode");
const closest = methodOf(Element.prototype, "closest") as (
  element: Element,
  selector: string,
) => Element | null;
const trim = methodOf(String.prototype, "trim") as (text: string) => string;
const slice = methodOf(String.prototype, "slice") as (text: string, from: number) => string;

/** `isBuilding` tells whether the agent is still streaming the page. */
export function keepClicksInside(isBuilding: () => boolean): void {
  const guard = (event: MouseEvent): void => guardClick(event, isBuilding());
  listen(window, "auxclick", cancel, { capture: true });
  for (const type of ["mousedown", "mouseup"]) listen(window, type, handOnSteps, { capture: true });
  listen(window, "click", guard, { capture: true });
  // One that the page makes up might never pass the window, or be impossible to cancel.
  replaceNative(EventTarget.prototype, "dispatchEvent", (target, args, native) =>
    typeOfEvent(args[0]) === "click" && isModified(args[0]) ? false : native(target, args),
  );
}

/** The browser would go by its history, which has the page's own steps. */
function handOnSteps(event: MouseEvent): void {
  const button = buttonOf(event);
  if (button !== 3 && button !== 4) return;
  cancel(event);
  if (typeOfEvent(event) === "mouseup" && event.isTrusted) notify("ui/mouse", { button });
}

/** Whether a link would open somewhere else than in the frame. */
function isModified(event: unknown): boolean {
  try {
    for (let index = 0; index < modifiers.length; index++) if (modifiers[index]!(event)) return true;
    return buttonOf(event) !== 0;
  } catch {
    // A click needn't come from a mouse.
    return false;
  }
}

function guardClick(event: MouseEvent, isBuilding: boolean): void {
  const path = elementsOf(event);
  const link = pressedLink(path);
  let hasControl = false;
  let hasDrawing = false;
  for (let index = 0; index < path.length; index++) {
    hasControl ||= matches(path[index], controlSelector) === true;
    hasDrawing ||= localNameOf(path[index]) === "use";
  }
  const leaves = link !== undefined && link !== "several" && hrefOf(link)[0] !== "#";
  if (
    link === "several" ||
    // With Shift, a control still picks a range.
    (isModified(event) && (link !== undefined || !hasControl)) ||
    (isBuilding && (leaves || hasDrawing))
  )
    cancel(event);
}

export function elementsOf(event: Event): ArrayLike<Element> {
  const path = pathOf(event);
  const elements: Element[] = [];
  for (let index = 0; index < path.length; index++)
    if (typeOf(path[index]) === ELEMENT_NODE) elements[elements.length] = path[index] as Element;
  return elements;
}

export function pressedLink(path: ArrayLike<Element>): Element | "several" | undefined {
  for (let index = 0; index < path.length; index++) {
    const element = path[index]!;
    if (matches(element, linkSelector)) return element;
    const drawn = localNameOf(element) === "use" ? drawnLink(element, []) : undefined;
    if (drawn) return drawn;
  }
  return undefined;
}

/** A drawing used elsewhere brings its links along, though not as elements of the place where it shows. */
function drawnLink(use: Element, followed: Element[]): Element | "several" | undefined {
  for (let index = 0; index < followed.length; index++) if (followed[index] === use) return undefined;
  followed[followed.length] = use;
  const href = hrefOf(use);
  const drawn = findById(rootOf(use), href[0] === "#" ? slice(href, 1) : href);
  if (!drawn) return undefined;
  const around = closest(drawn, "a");
  if (around) return around;
  const links = findAll(drawn, "a");
  if (links.length > 0) return links.length === 1 ? links[0] : "several";
  if (localNameOf(drawn) === "use") return drawnLink(drawn, followed);
  const inner = findAll(drawn, "use");
  for (let index = 0; index < inner.length; index++) {
    const link = drawnLink(inner[index]!, followed);
    if (link) return link;
  }
  return undefined;
}

export function hrefOf(element: Element): string {
  return trim(attributeOf(element, "href") ?? attributeOf(element, "xlink:href") ?? "");
}
