/*
 * Builds the markup of one note in a list. The head is a button that says what the note is about,
 * then come the text and a line with the state. headOf draws the button, with a picture if there
 * is a frame, and takes its words from momentOf. The table of standings turns the note's state
 * into the mark and the words of the last line.
 */
import { element, styles } from "../elements.ts";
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
  // A state that isn't in the table gets the queued mark and no words, while data-state on the
  // item still carries it as given.
  const { glyph, words } = standings[state] ?? { glyph: "queued", words: "" };
  // The shimmer is there only while the change is being made. A result replaces the standing words
  // in any state.
  const sheen = { class: state === "applying" && "zk-shimmer-text" };
  return element(
    "li",
    { class: "zk-note", "data-state": state },
    headOf(given),
    element("p", { class: "zk-note-text" }, text),
    element(
      "div",
      { class: "zk-note-state" },
      element("span", { class: "zk-state", "data-state": glyph }),
      element("span", { class: "zk-note-words" }, element("span", sheen, result ?? words)),
    ),
  );
}

function headOf({ anchor, at, frame }: Note): string {
  const moment = momentOf(anchor, at);
  // A moment of 0 is kept as 0; only a missing one becomes empty.
  const button = { type: "button", class: "zk-note-at", "data-at": at ?? "" };
  // Without a frame there is nothing to put a pin on, so even a point is just a chip with words.
  if (!frame) return element("button", { ...button, "data-chip": true }, moment);
  const place = anchor?.kind === "point" && styles({ "--x": anchor.x, "--y": anchor.y });
  return element(
    "button",
    { ...button, "aria-label": `Go to ${moment}` },
    element("img", { src: frame, alt: "" }),
    place ? element("span", { class: "zk-pin", style: place }) : "",
    element("span", { class: "zk-onmedia" }, moment),
  );
}

/**
 * An anchor goes before the time: a note with a point at second 12 says "Here", and the 12 is
 * found only in data-at.
 */
function momentOf(anchor: Note["anchor"], at: number | undefined): string {
  if (anchor?.kind === "point") return "Here";
  return anchor ? (anchor.label ?? "This view") : clockTime(at);
}
