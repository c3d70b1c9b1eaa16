/*
 * Replaces local src and poster values on media elements with the URLs that fileURL gives. One
 * pass covers the document at DOMContentLoaded, while a mutation observer reports added nodes and
 * changed attributes. Both routes end in show, which writes its result only after a wait.
 */
import { pageFilesKey } from "../protocol/page-bridge.ts";
import { fileBytes, fileURL } from "./page-files.ts";

// The page's media name files of its own folder, which the app reads for them.

const attributes = ["src", "poster"] as const;
const media = "img, video, audio, source";

/**
 * A scheme, "//" or "#" at the start rules a value out: "img/a.png" is loaded, "data:image/png"
 * isn't.
 */
function isLocal(value: string | null): value is string {
  return value !== null && value !== "" && !/^(?:[a-z][a-z\d+.-]*:|\/\/|#)/i.test(value);
}

function load(element: Element): void {
  for (const name of attributes) {
    const value = element.getAttribute(name);
    if (isLocal(value)) void show(element, name, value);
  }
}

async function show(element: Element, name: (typeof attributes)[number], value: string): Promise<void> {
  const url = await fileURL(value);
  // The page may have chosen another file meanwhile.
  if (element.getAttribute(name) !== value) return;
  // The marker isn't in the observer's attributeFilter, so setting it starts no further attempt at
  // the same name.
  if (url === null) element.setAttribute(`data-zumo-unread-${name}`, "");
  else element.setAttribute(name, url);
}

function loadAll(root: ParentNode): void {
  for (const element of root.querySelectorAll(media)) load(element);
}

function loadChanged({ type, target, addedNodes }: MutationRecord): void {
  if (type === "attributes") {
    if (target instanceof Element && target.matches(media)) load(target);
    return;
  }
  for (const node of addedNodes)
    if (node instanceof Element) {
      // querySelectorAll finds only descendants, so the added node itself needs its own test.
      if (node.matches(media)) load(node);
      loadAll(node);
    }
}

document.addEventListener("DOMContentLoaded", () => loadAll(document));
new MutationObserver((changes) => changes.forEach(loadChanged)).observe(document.documentElement, {
  subtree: true,
  childList: true,
  attributes: true,
  attributeFilter: [...attributes],
});

window.zumo[pageFilesKey] = { fileURL, fileBytes };
