import type { MotionNote } from "../../data/notes-document.ts";
import { areaName } from "../selection.ts";

/** What a note is about, in the words of the list. */
export function targetName(note: MotionNote): string {
  switch (note.kind) {
    case "element":
      return note.el.name || "An element";
    case "sound":
      return note.sound.name || "A sound";
    case "pin":
      return "A spot";
    case "region":
      return areaName(note.elements.length);
    case "moment":
      return note.add.mode === "overlay" ? "Overlay" : "New part";
    case "piece":
      return "Whole piece";
    default:
      return note satisfies never;
  }
}
