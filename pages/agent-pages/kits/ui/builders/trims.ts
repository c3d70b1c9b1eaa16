import { attributes, styles } from "../elements.ts";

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
  const look = attributes({
    "data-start": start,
    "data-duration": duration,
    style: styles({ "--a": a, "--b": b }),
  });
  const picture = poster ? `<img${attributes({ src: poster })} alt="">` : "";
  const wave = peaks ? `<div class="zk-wave"${attributes({ "data-peaks": String(peaks) })}></div>` : "";
  const handle = (end: string, name: string) =>
    `<button type="button" class="zk-trim-handle" data-end="${end}" aria-label="${name}"></button>`;
  return `<div class="zk-trim"${look}><div class="zk-trim-track">${picture}${wave}<div class="zk-trim-sel"></div>${handle("a", "Start")}${handle("b", "End")}</div><p class="zk-meta"></p></div>`;
}
