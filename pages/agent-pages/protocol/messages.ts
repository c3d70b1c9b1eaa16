import type { JsonValue } from "@bufbuild/protobuf";
import type { ColorScheme } from "~/pages/base/theme.ts";

// What the app and a page that the agent made say to each other, as JSON-RPC 2.0 on a port of their own.

export const frameErrorCodes = {
  invalidMessage: -32600,
  unknownMethod: -32601,
  invalidParams: -32602,
  /** Not in the page's present state, or against the method's rules. */
  refused: -32000,
  /** Too many at once: the one refusal that a second's wait lifts. */
  rate: -32001,
  failed: -32002,
} as const;

export type FrameErrorCode = (typeof frameErrorCodes)[keyof typeof frameErrorCodes];

/** "question" for the page of a question, "live" for a page that a task presented. */
export type FrameMode = "question" | "live";
export type FramePlace = "inline" | "panel";

/** What a page knows of where it is shown. */
export interface FrameState {
  readonly theme: ColorScheme;
  /** The page may act for the person. */
  readonly live: boolean;
  readonly mode: FrameMode;
  /** The agent is still streaming it. */
  readonly building: boolean;
  readonly place: FramePlace;
  readonly visibleHeight: number;
  readonly width: number;
  readonly size: "short" | "compact" | "regular";
  readonly pointer: "coarse" | "fine";
  /** Where the page scrolls to when it has loaded. */
  readonly scroll?: number;
  readonly path: string;
  /** "host" while the app still has to send the font. */
  readonly fonts: "host" | "here";
  /** The answer that a question has. */
  readonly value?: JsonValue;
  /** What the person entered and didn't send. */
  readonly draft?: JsonValue;
}

/**
 * What the person would lose with the page: nothing, how they left it, their place in what they fill in, the outcome of
 * something that they have asked for, or work that is nowhere else. Where several hold, it's the last of them.
 */
export const pageUses = ["reading", "touched", "writing", "acting", "unsaved"] as const;

export type PageUse = (typeof pageUses)[number];

export type PageReadResult = { readonly path: string; readonly type: string } & (
  | { readonly text: string }
  | { readonly url: string }
  | { readonly bytes: ArrayBuffer }
);

/** Hands a page's document and its port to the frame host. */
export interface FrameHandOff {
  readonly type: "zumo/port";
  readonly doc: string;
  readonly title: string;
  readonly theme: ColorScheme;
}

export type CallId = string | number;

/** A call with nothing left of the page's own objects. */
export type FrameCall = { readonly id: CallId } & (
  | { readonly method: "zumo.read" | "zumo.open"; readonly params: { readonly path: string } }
  | {
      readonly method: "zumo.answer";
      readonly params: { readonly value: JsonValue; readonly text?: string };
    }
  | { readonly method: "zumo.ask" | "zumo.confirm"; readonly params: { readonly text: string } }
  | { readonly method: "zumo.save"; readonly params: { readonly value: JsonValue } }
  | {
      readonly method: "zumo.submit";
      readonly params: { readonly value: JsonValue; readonly text: string };
    }
);

export type CallMethod = FrameCall["method"];
