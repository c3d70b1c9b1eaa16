import type { CallMethod, FrameMode } from "./messages.ts";

interface CallRules {
  /** The only kind of page that may call it. */
  readonly mode?: FrameMode;
  /** Changes something, so that only a live page may call it. */
  readonly acts?: true;
  /** Only after a press of the person, which serves no other call. */
  readonly needsPress?: true;
  /** Waits for no other action, and none waits for it. */
  readonly alone?: true;
}

/** What a page may call, and when. */
export const callRules: Readonly<Record<CallMethod, CallRules>> = {
  "zumo.read": {},
  "zumo.open": { needsPress: true },
  "zumo.answer": { mode: "question", acts: true, needsPress: true, alone: true },
  "zumo.ask": { mode: "question", acts: true, needsPress: true, alone: true },
  "zumo.save": { mode: "live", acts: true },
  "zumo.submit": { mode: "live", acts: true, needsPress: true, alone: true },
  "zumo.confirm": { acts: true, needsPress: true, alone: true },
};
