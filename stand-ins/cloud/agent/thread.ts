import type { JsonValue } from "@bufbuild/protobuf";
import type { Session, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Noted } from "./noted.ts";
import type { ThreadLog } from "./thread-log.ts";

/** A chat or a task. */
export interface Thread {
  readonly id: string;
  readonly workspaceId: string;
  /** Whose thread it is; empty in a Space, whose people share their threads. */
  readonly personId: string;
  /** The work that a task was started for, one of the agent's jobs; empty in chats. */
  readonly job: string;
  readonly log: ThreadLog;
  /** The messages that were ever taken, so that a repeated request adds none. */
  readonly requestIds: Set<string>;
  /** The thread's own part; `wholeView` adds what its tasks ask. */
  view: ThreadView;
  /** How far the agent is with the current turn. */
  run: Run | undefined;
  /** Who wrote last. In a Space that may be any of its people; empty in a task that nobody wrote to. */
  speakerId: string;
  /** The file that was open beside the chat when the last message was sent; empty when none. */
  openFile: string;
  /** The kinds of request that the person has allowed from now on. */
  allowed: readonly string[];
  /** What the agent offered last, and does when the person says yes. */
  offer: Offer | undefined;
  /** The commands that ran since the service started, by call. */
  readonly processes: Map<string, Process>;
}

/** A command's output as it comes in. */
export interface Process {
  output: string;
  state: "running" | "cancelled" | "ended";
}

type ThreadView = View & { readonly session: Session };

/** What a turn has done, kept so that a restarted service goes on with it. */
interface Run {
  /** What each finished piece of work gave, in order. */
  readonly journal: unknown[];
  /** Messages that the agent has read and not answered yet. */
  readonly unanswered: Reading[];
}

export interface Reading {
  readonly text: string;
  readonly attachments: readonly string[];
  /** What the person noted on the files. */
  readonly notes: readonly Noted[];
  /** Names the work of a task; empty when the words choose it. */
  readonly job: string;
  /** What came from a page of the agent's: entered there, and sent or still unsent. */
  readonly value?: JsonValue;
}

/** The message that the person needn't write when a "yes" is enough. */
export type Offer = Pick<Reading, "text"> & Partial<Pick<Reading, "notes">>;
