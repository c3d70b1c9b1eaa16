import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { SendMessageResponseSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { SessionClient } from "../session-client.ts";
import { postMessage } from "./post-message.ts";
import type { Outgoing } from "./unsent.ts";

test.each([
  [32, true],
  // More than this and whoever reads the message gives up.
  [33, false],
  [5000, false],
])("a message goes out, with what a page left unsent that is nested %i deep: %s", async (levels, isTaken) => {
  const value = JSON.parse(`${"[".repeat(levels)}${"]".repeat(levels)}`);
  const message: Partial<Outgoing> = {
    text: "Hello",
    attachments: [],
    annotations: [],
    page: { ui: "apps/brief.html", value, key: "", at: 1 },
  };
  const sent: unknown[] = [];
  const sendMessage: SessionClient["sendMessage"] = ({ text, ui }) => {
    sent.push([text, ui]);
    return Promise.resolve(create(SendMessageResponseSchema));
  };
  const place = { workspaceId: "studio", sessionId: "chat", draftKey: "" };
  await postMessage({ sendMessage }, { place, message: message as Outgoing });
  expect(sent).toEqual([["Hello", isTaken ? "apps/brief.html" : undefined]]);
});
