import type { Entry, Message } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

export function messageOf({ body }: Entry): Message | undefined {
  return body.case === "message" ? body.value : undefined;
}

/** The agent says something here; its calls alone don't count. */
export function isAgentText(entry: Entry): boolean {
  const message = messageOf(entry);
  return message?.role === "agent" && message.text.trim() !== "";
}
