import type { PageSettings } from "./page-scripts.ts";
import { otherSide, valuesAcross } from "./page-values.ts";

declare const standIn: Pick<PageSettings, "secret">;

const { tell, hear } = otherSide(standIn.secret);
const values = valuesAcross((call) => tell("call-preload", call));
hear("call-page", (call) => values.run(call));
hear("expose", ({ name, api }) =>
  Object.defineProperty(window, name, { value: values.build(api), enumerable: true }),
);

// No page opens a window by itself: the app is asked, and denies or opens it.
window.open = (address = "about:blank") => {
  tell("open", String(new URL(address, location.href)));
  return null;
};
