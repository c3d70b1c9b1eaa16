import type { Cloud } from "../cloud.ts";
import { isBusy } from "./agent.ts";
import { readFile } from "./place.ts";

/** The picture that a call has drawn, for as long as its turn goes on. */
export function turnPreview(cloud: Cloud, sessionId: string, callId: string): Buffer | undefined {
  const thread = cloud.threads.find(sessionId);
  const turn = thread?.view.session.turn;
  if (!thread || !isBusy(turn) || !turn?.previews.some(({ id }) => id === callId)) return undefined;
  const path = thread.log
    .between(0, thread.log.length())
    .flatMap(({ body }) => (body.case === "message" ? body.value.toolCalls : []))
    .find(({ id }) => id === callId)?.step?.path;
  return path ? readFile({ cloud, thread }, path) : undefined;
}
