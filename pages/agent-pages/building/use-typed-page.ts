import { useEffect, useRef, useState } from "react";
import { InputKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isRecord } from "~/pages/base/records.ts";
import { useThreadActivity } from "~/pages/conversation/live/thread.ts";
import type { ToolInputDraft } from "~/pages/conversation/live/thread-state.ts";
import { extractHeredocPage, type HeredocPage } from "./heredoc-page.ts";

export interface TypedPage extends HeredocPage {
  readonly callId: string;
  /** The command is written to its end. */
  readonly isWhole: boolean;
}

const betweenMs = 100;

/** The page in the command that the agent is typing in this turn; nothing when it types no page. */
export function useTypedPage(
  workspaceId: string,
  sessionId: string,
  turnId: string,
  path: string,
): TypedPage | undefined {
  const inputs = useThreadActivity(workspaceId, sessionId, (activity) =>
    activity.inputs.filter((input) => input.turnId === turnId && input.kind === InputKind.COMMAND),
  );
  const latest = useRef(inputs);
  const [typed, setTyped] = useState(() => typedPageOf(inputs, path));
  const readAt = useRef(0);
  useEffect(() => {
    latest.current = inputs;
    // A command grows with every word; looking for the page in it each time would take longer than typing it.
    const wait = Math.max(0, readAt.current + betweenMs - performance.now());
    const timer = setTimeout(() => {
      readAt.current = performance.now();
      setTyped((before) => {
        const next = typedPageOf(latest.current, path);
        return next && before && isSame(next, before) ? before : next;
      });
    }, wait);
    return () => clearTimeout(timer);
  }, [inputs, path]);
  return typed;
}

function typedPageOf(inputs: readonly ToolInputDraft[], path: string): TypedPage | undefined {
  for (const { callId, value, logged } of inputs.toReversed()) {
    const { command, cwd } = isRecord(value) ? value : {};
    const page =
      typeof command === "string"
        ? extractHeredocPage(command, path, typeof cwd === "string" ? cwd : "")
        : undefined;
    if (page) return { ...page, callId, isWhole: logged };
  }
  return undefined;
}

function isSame(one: TypedPage, other: TypedPage): boolean {
  return (
    one.callId === other.callId &&
    one.text === other.text &&
    one.append === other.append &&
    one.isWhole === other.isWhole
  );
}
