import { pageState } from "./page-state.ts";

// Nothing pressed in a page opens a tab or a download, or leads the frame away from the page.

const linkSelector = "a, area";
const controlSelector = "input, select, textarea, label, button, summary";

export function keepClicksInside(): void {
  addEventListener("auxclick", (event) => event.preventDefault(), { capture: true });
  addEventListener("click", guardClick, { capture: true });
  addEventListener("click", followInPage, { capture: true });
}

function guardClick(event: MouseEvent): void {
  const path = elementsOf(event);
  const link = pressedLink(path);
  const isModified = event.metaKey || event.ctrlKey || event.shiftKey || event.altKey;
  // With Shift, a control still picks a range.
  if (isModified && (link || !path.some((element) => element.matches(controlSelector))))
    event.preventDefault();
  if (link === "several") event.preventDefault();
  if (!pageState().building) return;
  const leaves = link && link !== "several" && !hrefOf(link).startsWith("#");
  if (leaves || path.some((element) => element.localName === "use")) event.preventDefault();
}

/** Moving to a place within the page would load the frame again, so it is done by hand. */
function followInPage(event: MouseEvent): void {
  const link = event.button === 0 ? pressedLink(elementsOf(event)) : undefined;
  const href = link && link !== "several" ? hrefOf(link) : "";
  if (!href.startsWith("#")) return;
  // Added now, it runs after every listener that the page has on the window.
  addEventListener(
    "click",
    (last) => {
      if (last !== event || last.defaultPrevented) return;
      last.preventDefault();
      goTo(href);
    },
    { once: true },
  );
}

function goTo(href: string): void {
  const id = decoded(href.slice(1));
  const named = [...document.querySelectorAll<HTMLAnchorElement>("a[name]")].find(({ name }) => name === id);
  const place = document.getElementById(id) ?? named;
  if (place) place.scrollIntoView();
  else if (id === "" || id.toLowerCase() === "top") scrollTo({ top: 0 });
  const oldURL = location.href;
  history.replaceState(history.state, "", href);
  if (location.href !== oldURL)
    dispatchEvent(new HashChangeEvent("hashchange", { oldURL, newURL: location.href }));
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function elementsOf(event: Event): readonly Element[] {
  return event.composedPath().filter((target) => target instanceof Element);
}

function pressedLink(path: readonly Element[]): Element | "several" | undefined {
  for (const element of path) {
    if (element.matches(linkSelector)) return element;
    const drawn = element.localName === "use" ? drawnLink(element, new Set()) : undefined;
    if (drawn) return drawn;
  }
  return undefined;
}

/** A drawing used elsewhere brings its links along, though not as elements of the place where it shows. */
function drawnLink(use: Element, followed: Set<Element>): Element | "several" | undefined {
  if (followed.has(use)) return undefined;
  followed.add(use);
  const root = use.getRootNode();
  const id = hrefOf(use).replace(/^#/, "");
  const drawn = root instanceof Document || root instanceof ShadowRoot ? root.getElementById(id) : undefined;
  if (!drawn) return undefined;
  const around = drawn.closest("a");
  if (around) return around;
  const links = drawn.querySelectorAll("a");
  if (links.length > 0) return links.length === 1 ? links[0] : "several";
  const inner = drawn.localName === "use" ? [drawn] : [...drawn.querySelectorAll("use")];
  for (const one of inner) {
    const link = drawnLink(one, followed);
    if (link) return link;
  }
  return undefined;
}

function hrefOf(element: Element): string {
  return (element.getAttribute("href") ?? element.getAttribute("xlink:href") ?? "").trim();
}
