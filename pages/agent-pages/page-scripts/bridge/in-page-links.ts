import { elementsOf, hrefOf, pressedLink } from "../guarded/links.ts";

/** Moving to a place within the page would load the frame again, so it is done by hand. */
export function followLinksInPage(): void {
  addEventListener("click", followInPage, { capture: true });
}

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
