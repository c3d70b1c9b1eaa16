import { pageState } from "./page-state.ts";

/** Where the app finds a file that the page names: in the page's own folder, unless the name begins there already. */
export function treePath(name: unknown): string {
  const folders = pageState().path.replace(/^\//, "").split("/").slice(0, -1);
  // The files of an app lie beside the folder that holds its pages.
  const isInUi = folders.at(-1) === "ui";
  const scope = (isInUi ? folders.slice(0, -1) : folders).join("/");
  const plain = String(name).replace(/^\.\//, "");
  const path = isInUi ? plain.replace(/^\.\.\//, "") : plain;
  return scope === "" || path.startsWith(`${scope}/`) ? path : `${scope}/${path}`;
}
