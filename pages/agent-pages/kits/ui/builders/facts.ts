import { factSpans } from "../facts.ts";

type Given = Parameters<typeof factSpans>[0];

/** A fact line. */
export function meta(facts: Given, attrs = ""): string {
  return `<p class="zk-meta"${attrs && ` ${attrs}`}>${factSpans(facts)}</p>`;
}

/** A fact line where there are facts. */
export function optionalMeta(facts: Given | undefined): string {
  return facts ? meta(facts) : "";
}
