import { RouterProvider } from "@tanstack/react-router";
import { hydrateRoot } from "react-dom/client";
import { loadFonts } from "./load-fonts.ts";
import { createSiteRouter } from "./site-router.ts";

loadFonts();
const router = createSiteRouter();
// Without the page's module, the first render would replace the delivered text with an empty page.
await router.load();
// The first render takes over what was delivered, and loads nothing anew.
router.ssr = { manifest: undefined };
hydrateRoot(document, <RouterProvider router={router} />);
