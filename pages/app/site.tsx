import { RouterProvider } from "@tanstack/react-router";
import { hydrateRoot } from "react-dom/client";
import { createSiteRouter } from "./site-router.ts";

void start();

/** Makes the delivered page live. A function, as the page's own module can't run before this one has ended. */
async function start(): Promise<void> {
  let isComplete = true;
  addEventListener("vite:preloadError", () => (isComplete = false), { once: true });
  const router = createSiteRouter();
  // Without the page's module, the first render would replace the delivered text with an empty page.
  await router.load();
  // The delivered page reads well by itself, and its links lead on: better than one with parts missing.
  if (!isComplete) {
    document.documentElement.dataset["scriptless"] = "";
    return;
  }
  // The first render takes over what was delivered, and loads nothing anew.
  router.ssr = { manifest: undefined };
  hydrateRoot(document, <RouterProvider router={router} />);
}
