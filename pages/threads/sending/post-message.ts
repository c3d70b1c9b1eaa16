import { fromJson, type MessageInitShape } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import type { SendMessageRequestSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isTooDeep } from "~/pages/base/value-depth.ts";
import type { SessionClient } from "../session-client.ts";
import type { SendingPlace } from "./message-content.ts";
import type { Outgoing } from "./unsent.ts";

type Client = Pick<SessionClient, "sendMessage">;
type More = Omit<MessageInitShape<typeof SendMessageRequestSchema>, "$typeName">;

/** A message, and the chat where it was written. */
export interface SendRequest {
  readonly place: SendingPlace;
  readonly message: Outgoing;
}

/** Sends a message to its chat, or to the task that it answers, and with it what an agent page left unsent. */
export async function postMessage(
  client: Client,
  { place, message }: SendRequest,
  more: More = {},
): Promise<void> {
  const { taskId, requestId, text, attachments, annotations, queue, viewing, page } = message;
  await client.sendMessage({
    workspaceId: place.workspaceId,
    sessionId: taskId || place.sessionId,
    requestId,
    text,
    attachments: attachments.map((path) => ({ path })),
    annotations: [...annotations],
    queue,
    ...(viewing && { viewing }),
    ...(page &&
      !isTooDeep(page.value) && { ui: page.ui, value: fromJson(ValueSchema, page.value), draft: true }),
    ...more,
  });
}
