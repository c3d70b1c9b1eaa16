import { loadFonts } from "~/pages/app/load-fonts.ts";

// Text is measured in the app's own font, whatever fonts the machine has.
loadFonts();
await document.fonts.ready;
if (![...document.fonts].some(({ status }) => status === "loaded"))
  throw new Error("The app's font couldn't be loaded.");
