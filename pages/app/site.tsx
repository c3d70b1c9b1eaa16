import { RouterProvider } from "@tanstack/react-router";
import { hydrateRoot } from "react-dom/client";
import { loadFonts } from "./load-fonts.ts";
import { createSiteRouter } from "./site-router.ts";

loadFonts();
const router = createSiteRouter();
// The page's module has to be there first, or the delivered text would give way to an empty page.
await router.load();
// The first render takes over what was delivered, and loads nothing anew.
router.ssr = { manifest: undefined };
hydrateRoot(document, <RouterProvider router={router} />);
