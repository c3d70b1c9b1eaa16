import { fromJson, type MessageInitShape } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import type { SendMessageRequestSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isTooDeep } from "~/pages/base/value-depth.ts";
import type { SessionClient } from "../session-client.ts";
import type { ChatRequest, TaskReplyRequest } from "./requests.ts";

type Client = Pick<SessionClient, "sendMessage">;
type More = Omit<MessageInitShape<typeof SendMessageRequestSchema>, "$typeName">;

/** Sends a message into a session, and with it what an agent page left unsent. */
export async function postMessage(
  client: Client,
  request: ChatRequest | TaskReplyRequest,
  more: More = {},
): Promise<void> {
  const { workspaceId, sessionId, requestId, text, attachments, annotations, queue, viewing, page } = request;
  const message: More = {
    workspaceId,
    sessionId,
    requestId,
    text,
    attachments: attachments.map((path) => ({ path })),
    annotations: [...annotations],
    queue,
    ...(viewing && { viewing }),
    ...(page &&
      !isTooDeep(page.value) && { ui: page.ui, value: fromJson(ValueSchema, page.value), draft: true }),
    ...more,
  };
  await client.sendMessage(message);
}
