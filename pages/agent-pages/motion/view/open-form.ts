import type { Pointing } from "./piece-view.ts";
import type { Selection } from "./selection.ts";

let lastId = 0;

/** Opens a new form about something. */
export function pointAt(selection: Selection, seconds: number): Pointing {
  return { kind: "selection", selection, seconds, form: { id: nextId() } };
}

/** Opens a new form for something to be added. */
export function addAt(seconds: number): Pointing {
  return { kind: "moment", moment: { seconds, mode: "insert", exact: false }, form: { id: nextId() } };
}

/** Opens a form again, with the words that it had. */
export function pointAgain(pointing: Pointing, text: string): Pointing {
  return pointing.kind === "box" ? pointing : { ...pointing, form: { id: nextId(), text } };
}

function nextId(): number {
  lastId += 1;
  return lastId;
}
