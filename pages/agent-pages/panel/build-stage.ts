import { type Entry, StepKind, type ToolCall } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { textOf } from "~/pages/base/records.ts";
import { parseCallArguments } from "~/pages/threads/log/call-arguments.ts";
import { messageOf } from "~/pages/threads/log/entry-texts.ts";
import { isSamePage } from "~/pages/threads/log/page-versions.ts";
import { processStepKinds } from "~/pages/threads/words/step-words.ts";
import { extractHeredocPage } from "../building/heredoc-page.ts";

/** How far the agent is with a page. Each name's place is the stage's number. */
export const pageBuildStageNames = ["Plan", "Build", "Check", "Ready"] as const;

export type BuildStage = 0 | 1 | 2 | 3;

export interface PageBuild {
  readonly path: string;
  /** The turn that makes the page, and how it ended; empty while it goes on. */
  readonly turnId: string;
  readonly outcome: string;
  readonly entries: readonly Entry[];
  /** The calls that run now. */
  readonly running: ReadonlySet<string>;
  /** Something of the page is there to be seen. */
  readonly begun: boolean;
  /** The turn has put a version of it before the person. */
  readonly presented: boolean;
}

/** The stage of a build. It goes back only when the agent takes up a page again that it had presented. */
export function buildStage(build: PageBuild, before: BuildStage): BuildStage {
  const { path, turnId, outcome, entries, running, begun, presented } = build;
  const calls = callsOfTurn(entries, turnId);
  const shownAt = calls.findLastIndex(
    ({ step }) => step?.kind === StepKind.SHOW && isSamePage(step.path, path),
  );
  const isTakenUp =
    shownAt >= 0 && calls.slice(shownAt + 1).some((call) => isFreshLook(call) || writesPage(call, path));
  const isChecking =
    calls.some(isFreshLook) ||
    (begun && calls.some((call) => running.has(call.id) && looksAtPage(call, calls)));
  const goesBack = isTakenUp && outcome !== "completed";
  const now = presented && !goesBack ? 3 : isChecking || isTakenUp ? 2 : begun ? 1 : 0;
  return goesBack || now > before ? now : before;
}

function isFreshLook({ step }: ToolCall): boolean {
  return step?.kind === StepKind.LOOK;
}

/** Whether the turn has worked on the page, as far as the entries tell. */
export function hasWritten(entries: readonly Entry[], turnId: string, path: string): boolean {
  return callsOfTurn(entries, turnId).some((call) => writesPage(call, path));
}

function callsOfTurn(entries: readonly Entry[], turnId: string): readonly ToolCall[] {
  return entries.flatMap((entry) => (entry.turnId === turnId ? (messageOf(entry)?.toolCalls ?? []) : []));
}

function writesPage(call: ToolCall, path: string): boolean {
  const { command, cwd } = parseCallArguments(call);
  return typeof command === "string" && extractHeredocPage(command, path, textOf(cwd)) !== undefined;
}

/** The agent looks at a picture of the page, or has its tool for pages go over it. */
function looksAtPage(call: ToolCall, calls: readonly ToolCall[]): boolean {
  if (call.step?.kind === StepKind.IMAGE) return true;
  const { step } = calls.find(({ id }) => id === call.step?.follows) ?? call;
  return step !== undefined && processStepKinds.has(step.kind) && /\bzumo-ui\b/.test(step.input);
}
