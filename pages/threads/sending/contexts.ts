import { createContext } from "react";
import type { SuggestedReply } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SharedValue } from "~/pages/base/shared-value.ts";

/** What the person does with a message that the agent hasn't read: take it back, send it now, or rewrite it. */
export type SubmissionChange =
  | { readonly gone: true }
  | { readonly steered: true }
  | { readonly text: string };

export const QueuedChangeContext = createContext<(submissionId: string, change: SubmissionChange) => void>(
  () => undefined,
);

/** Under which what the person writes to the thread on screen is kept; empty where nothing can be written. */
export const DraftKeyContext = createContext("");

/** Replies that the agent suggested, under the message they belong to. */
export interface ReplyOffer {
  readonly callId: string;
  readonly turnId: string;
  /** The id of that message. */
  readonly under: string;
  readonly replies: readonly SuggestedReply[];
}

/** The offer that stands, and the way to take it. */
export type StandingOffer = ReplyOffer & {
  readonly workspaceId: string;
  readonly send: (text: string) => void;
};

export const SuggestedRepliesContext = createContext(new SharedValue<StandingOffer | undefined>(undefined));
