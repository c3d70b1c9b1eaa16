import { watchState } from "./page-state.ts";

// The frame loads no font by address: the app sends the faces.

const loads: Promise<unknown>[] = [];
let settle: () => void;

/** Settles once every face that the app has for the page is there or has failed. */
export const fontsHere = new Promise<void>((resolve) => {
  settle = resolve;
});

export function loadFont({ family, weight, style, data }: Readonly<Record<string, unknown>>): void {
  if (!(data instanceof ArrayBuffer)) return;
  const face = new FontFace(String(family), data, {
    weight: String(weight),
    style: typeof style === "string" ? style : "normal",
  });
  loads.push(face.load().then(() => document.fonts.add(face)));
}

watchState(({ fonts }) => {
  if (fonts !== "host") void Promise.allSettled(loads).then(() => settle());
});
