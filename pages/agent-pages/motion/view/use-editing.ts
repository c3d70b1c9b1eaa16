import { useState } from "react";
import type { Rect } from "../data/notes-document.ts";
import type { Moment } from "./place-moment.ts";
import type { PointedElement } from "./piece-signals.ts";
import type { Selection } from "./selection.ts";

/** What a note is being written about, and the moment it was pointed at. */
export interface Selected {
  readonly selection: Selection;
  readonly seconds: number;
  /** Another one opens another form. */
  readonly id: number;
}

interface EditingStart {
  readonly isEditing: boolean;
  readonly selected: Selected | undefined;
}

let lastId = 0;

/** What the person points at, one thing at a time. */
export function useEditing(start: EditingStart) {
  const [isEditing, setEditing] = useState(start.isEditing);
  const [selected, setSelected] = useState(start.selected);
  const [isDrawing, setDrawing] = useState(false);
  const [moment, setMoment] = useState<Moment>();
  const [hovered, hover] = useState<PointedElement>();
  const drop = (): void => {
    setSelected(undefined);
    setDrawing(false);
    setMoment(undefined);
    hover(undefined);
  };
  return {
    isEditing,
    selected,
    isDrawing,
    moment,
    hovered,
    hover,
    setMoment,
    begin: () => setEditing(true),
    end: (): void => {
      drop();
      setEditing(false);
    },
    select: (selection: Selection, seconds: number): void => {
      drop();
      lastId += 1;
      setSelected({ selection, seconds, id: lastId });
    },
    /** Keeps the open form, and with it what was written. */
    reshape: (rect: Rect, elements: readonly string[]): void => {
      setSelected((before) => before && { ...before, selection: { kind: "region", rect, elements } });
    },
    unselect: () => setSelected(undefined),
    draw: (isOn: boolean): void => {
      drop();
      setDrawing(isOn);
    },
    openMoment: (seconds: number): void => {
      drop();
      setMoment({ seconds, mode: "insert", exact: false });
    },
    drop,
  };
}

export type Editing = ReturnType<typeof useEditing>;
