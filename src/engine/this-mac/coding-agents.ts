/*
 * Asks zmd which coding agents this Mac has and turns its answer into messages for the pages.
 * Overlapping calls of check share one run. The first list of folders that comes back stays in the
 * closure, goes along with later runs as --path and is handed out by path. agentNames goes the
 * other way, from enum values back to the names that kinds lists.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  LocalAgentKind,
  type LocalAgentSchema,
  LocalAgentState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { listOf, recordOf, textOf } from "~/src/shared/unknown-values.ts";
import type { ThisMac } from "./state.ts";
import { asked } from "./zmd.ts";

export interface CodingAgents {
  readonly check: () => Promise<MessageInitShape<typeof LocalAgentSchema>[]>;
  /** The folders of the first check, by which the daemon finds them again. */
  readonly path: () => readonly string[] | undefined;
}

const checkMs = 60_000;

const kinds: Readonly<Record<string, LocalAgentKind>> = {
  "claude-code": LocalAgentKind.CLAUDE_CODE,
  codex: LocalAgentKind.CODEX,
};

const states: Readonly<Record<string, LocalAgentState>> = {
  "not-installed": LocalAgentState.NOT_INSTALLED,
  "signed-out": LocalAgentState.SIGNED_OUT,
  "signed-in": LocalAgentState.SIGNED_IN,
  installed: LocalAgentState.INSTALLED,
};

/** The coding agents on this Mac that could work for Zumo. */
export function codingAgentsCheck(mac: ThisMac): CodingAgents {
  let path: readonly string[] | undefined;
  let running: ReturnType<CodingAgents["check"]> | undefined;

  const run: CodingAgents["check"] = async () => {
    const known = path ? ["--path", path.join(":")] : [];
    const answer = recordOf(await asked(mac, ["--agents", ...known], checkMs));
    const folders = answer["path"];
    // Kept before the agents are looked at, so an answer that fails below still leaves its folders
    // for the next run. A later list can't replace the first.
    if (Array.isArray(folders) && folders.every((one) => typeof one === "string")) path ??= folders;
    // An empty list is a valid answer; a missing one fails the check.
    if (!Array.isArray(answer["agents"])) throw new Error("zmd --agents named no agents");
    return listOf(answer["agents"])
      .map(recordOf)
      .map(({ kind, state, version }) => ({
        kind: kinds[textOf(kind)] ?? LocalAgentKind.UNSPECIFIED,
        state: states[textOf(state)] ?? LocalAgentState.UNSPECIFIED,
        version: textOf(version),
      }));
  };

  return {
    check: () =>
      (running ??= run().finally(() => {
        // Cleared after a failure too, so the next call starts a new run instead of getting the
        // old rejection.
        running = undefined;
      })),
    path: () => path,
  };
}

/** The daemon's names for these agents, each once. */
export function agentNames(chosen: readonly LocalAgentKind[]): readonly string[] {
  const names = Object.entries(kinds);
  // [CODEX, CODEX, UNSPECIFIED] gives ["codex"]: the Set drops the repeat, and a kind without a
  // name becomes an empty array, which flatMap removes.
  return [...new Set(chosen)].flatMap((kind) => names.find((one) => one[1] === kind)?.[0] ?? []);
}
