import { attributes, styles } from "../elements.ts";
import { clockTime } from "../formats.ts";

interface Note {
  readonly state?: string;
  readonly anchor?:
    | { readonly kind: "point"; readonly x: number | string; readonly y: number | string }
    | { readonly kind: "view"; readonly label?: string };
  /** The moment of a recording, in seconds. */
  readonly at?: number;
  readonly frame?: string;
  readonly text: string;
  readonly result?: string;
}

const standings: Readonly<Record<string, { readonly glyph: string; readonly words: string }>> = {
  draft: { glyph: "queued", words: "Not sent" },
  sent: { glyph: "queued", words: "Sent" },
  applying: { glyph: "working", words: "Changing this" },
  done: { glyph: "done", words: "Done" },
  failed: { glyph: "failed", words: "Couldn't change this" },
};

/** A remark on a moment, a point or a view, and what came of it. */
export function note(given: Note): string {
  const { state = "sent", text, result } = given;
  const { glyph, words } = standings[state] ?? { glyph: "queued", words: "" };
  const sheen = attributes({ class: state === "applying" && "zk-shimmer-text" });
  return `<li class="zk-note"${attributes({ "data-state": state })}>${headOf(given)}<p class="zk-note-text">${text}</p><div class="zk-note-state"><span class="zk-state" data-state="${glyph}"></span><span class="zk-note-words"><span${sheen}>${result ?? words}</span></span></div></li>`;
}

function headOf({ anchor, at, frame }: Note): string {
  const moment = momentOf(anchor, at);
  const time = at ?? "";
  if (!frame)
    return `<button type="button" class="zk-note-at" data-chip${attributes({ "data-at": time })}>${moment}</button>`;
  const place = anchor?.kind === "point" && styles({ "--x": anchor.x, "--y": anchor.y });
  const pin = place ? `<span class="zk-pin"${attributes({ style: place })}></span>` : "";
  const look = attributes({ "data-at": time, "aria-label": `Go to ${moment}` });
  return `<button type="button" class="zk-note-at"${look}><img${attributes({ src: frame })} alt="">${pin}<span class="zk-onmedia">${moment}</span></button>`;
}

function momentOf(anchor: Note["anchor"], at: number | undefined): string {
  if (anchor?.kind === "point") return "Here";
  return anchor ? (anchor.label ?? "This view") : clockTime(at);
}
