import { createContext, type ReactNode } from "react";

export type ViewerCommand =
  | "viewer.play"
  | "viewer.mute"
  | "viewer.frameBack"
  | "viewer.frameForward"
  | "viewer.zoomIn"
  | "viewer.zoomOut"
  | "viewer.fit"
  | "viewer.actual"
  | "viewer.left"
  | "viewer.right"
  | "viewer.up"
  | "viewer.down";

/** How a command was given. */
export interface StagePress {
  readonly command: ViewerCommand;
  /** The stage itself has the focus, not a control around it. */
  readonly isOnStage: boolean;
  /** Shift makes the steps larger. */
  readonly isFar: boolean;
}

/** What a kind of file brings to the stage that it is looked at on. */
export interface StageContent {
  /** What the stage is, in words. */
  readonly role: string;
  /** What the keys do. */
  readonly help: string;
  /** What a key does right now; left and right that nobody wants lead to the next file. */
  readonly keyOf: (press: StagePress) => (() => void) | undefined;
  readonly toolbar?: ReactNode;
  /** Read out whenever it changes. */
  readonly said?: ReactNode;
}

interface StagePlace {
  readonly stage: HTMLElement | null;
  /** It fills the screen, and whatever belongs to it has to stand inside. */
  readonly isFull: boolean;
}

export const StageContext = createContext<StagePlace>({ stage: null, isFull: false });
