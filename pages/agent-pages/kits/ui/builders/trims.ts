import { element, styles } from "../elements.ts";

interface Trim {
  /** Where the recording begins, and how long it is, in seconds. */
  readonly start?: number;
  readonly duration?: number;
  readonly a?: number;
  readonly b?: number;
  readonly poster?: string;
  readonly peaks?: readonly number[] | string;
}

/** A recording of which a part is selected between two handles. */
export function trim({ start, duration, a = 0, b = 1, poster, peaks }: Trim): string {
  const handle = (end: string, name: string) =>
    element("button", { type: "button", class: "zk-trim-handle", "data-end": end, "aria-label": name });
  return element(
    "div",
    {
      class: "zk-trim",
      "data-start": start,
      "data-duration": duration,
      style: styles({ "--a": a, "--b": b }),
    },
    element(
      "div",
      { class: "zk-trim-track" },
      poster ? element("img", { src: poster, alt: "" }) : "",
      peaks ? element("div", { class: "zk-wave", "data-peaks": String(peaks) }) : "",
      element("div", { class: "zk-trim-sel" }),
      handle("a", "Start"),
      handle("b", "End"),
    ),
    element("p", { class: "zk-meta" }),
  );
}
