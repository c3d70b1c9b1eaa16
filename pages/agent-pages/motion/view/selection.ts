/*
 * Describes what a note can be about, and derives from it what the note keeps, the words of its
 * form, and whether two boxes count as the same. Both switches end in `satisfies never`, so a new
 * kind of selection fails the type check until each handles it.
 */
import { countOf } from "~/pages/ui/format.ts";
import type { NoteSubject, Rect } from "../data/notes-document.ts";
import type { PointedElement } from "./piece-signals.ts";

/** What the open note form is about. */
export type Selection =
  | { readonly kind: "element"; readonly el: PointedElement }
  | { readonly kind: "pin"; readonly x: number; readonly y: number }
  | { readonly kind: "region"; readonly rect: Rect; readonly elements: readonly string[] }
  | { readonly kind: "sound"; readonly sound: SelectedSound };

export interface SelectedSound {
  readonly id: string;
  readonly kind: string;
  readonly name: string;
}

/**
 * Answers false for no selection. A sound of the kind "bed" isn't music here, although
 * `formWordsOf` calls it that.
 */
export function isMusic(selection: Selection | undefined): boolean {
  return selection?.kind === "sound" && selection.sound.kind === "music";
}

/** What a note on the selection keeps of it. */
export function subjectOf(selection: Selection): NoteSubject {
  switch (selection.kind) {
    case "element": {
      // Picked by name, so that the `rect` of the pointed element stays out of the note.
      const { id, name, seg, kind } = selection.el;
      return { kind: "element", el: { id, name, seg, kind } };
    }
    case "pin":
      return { kind: "pin", x: Math.round(selection.x), y: Math.round(selection.y) };
    case "region":
      return { kind: "region", rect: roundedRect(selection.rect), elements: selection.elements };
    case "sound": {
      const { id, kind, name } = selection.sound;
      return { kind: "sound", sound: { id, kind, name } };
    }
    default:
      return selection satisfies never;
  }
}

/** The head of the form, and what it asks. */
export function formWordsOf(selection: Selection): { readonly name: string; readonly placeholder: string } {
  switch (selection.kind) {
    case "element":
      return { name: selection.el.name, placeholder: "What should change?" };
    case "pin":
      return { name: "This spot", placeholder: "What should go here?" };
    case "region":
      return { name: areaName(selection.elements.length), placeholder: "What should change in this area?" };
    case "sound": {
      const { kind, name } = selection.sound;
      const about = kind === "music" || kind === "bed" ? "the music" : "this sound";
      return { name, placeholder: `What should change about ${about}?` };
    }
    default:
      return selection satisfies never;
  }
}

/** "This area · 2 things in it". */
export function areaName(elements: number): string {
  return elements === 0 ? "This area" : `This area · ${countOf(elements, "thing")} in it`;
}

/**
 * Rounds each part by itself, so the far edge can shift: x 0.5 and w 0.5 become 1 and 1, which
 * moves it from 1 to 2.
 */
export function roundedRect({ x, y, w, h }: Rect): Rect {
  return { x: Math.round(x), y: Math.round(y), w: Math.round(w), h: Math.round(h) };
}

/**
 * Compares whole pixels: an x of 10.2 equals one of 10.4, but 10.4 and 10.6 differ.
 */
export function isSameRect(one: Rect, other: Rect): boolean {
  const [a, b] = [roundedRect(one), roundedRect(other)];
  return a.x === b.x && a.y === b.y && a.w === b.w && a.h === b.h;
}
