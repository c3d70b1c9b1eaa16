import { type Entry, StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { hasEnded, processResultOf } from "./process-result.ts";
import type { ProcessPlace } from "./use-process-output.ts";
import { useProcessTail } from "./use-process-tail.ts";

interface RenderProgress {
  readonly done: number;
  readonly total: number;
}

/** How far a render is, after the words that tell of it. */
export function RenderFramesLabel(place: ProcessPlace) {
  const progress = useRenderFrames(place);
  return progress ? ` · ${progress.done} of ${progress.total} frames` : null;
}

export function useRenderFrames(place: ProcessPlace): RenderProgress | undefined {
  return parseRenderProgress(useProcessTail(place));
}

/** The last whole line that tells how many frames are done. */
export function parseRenderProgress(output: string): RenderProgress | undefined {
  const lines = output.split(/[\r\n]/).map((line) => /^rendered (\d+) of (\d+) frames$/.exec(line));
  const last = lines.findLast((line) => line !== null);
  return last ? { done: Number(last[1]), total: Number(last[2]) } : undefined;
}

/** The render that the latest turn is at, or its call of another kind; empty when there is none. */
export function runningRenderCall(entries: readonly Entry[], kind = StepKind.RENDER): string {
  const ended = new Set<string>();
  const turnId = entries.at(-1)?.turnId;
  for (let index = entries.length - 1; entries[index]?.turnId === turnId && index >= 0; index--) {
    const { body } = entries[index]!;
    if (body.case === "toolResult") {
      const [id, result] = processResultOf(body.value) ?? [];
      if (id && result && hasEnded(result)) ended.add(id);
      if (body.value.error) ended.add(body.value.callId);
    }
    if (body.case !== "message") continue;
    const call = body.value.toolCalls.findLast(({ id, step }) => step?.kind === kind && !ended.has(id));
    if (call) return call.id;
  }
  return "";
}
