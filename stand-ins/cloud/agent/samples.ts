/*
 * Fills the cloud with sample Spaces by replaying prepared conversations and files. Times are
 * given as minutes ago and counted back from the cloud's clock, so the samples look recent
 * whenever they are made.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleSpaces } from "~/packages/samples/spaces.ts";
import type { Cloud } from "../cloud.ts";
import { putFile } from "../files/put-file.ts";
import { openRepository } from "../files/repositories.ts";
import { readSample } from "../files/sample-contents.ts";
import { addSpace } from "../spaces.ts";

const minuteMs = 60_000;

/** Makes the sample Spaces, with what was said there and, where people have worked before, its files. */
export function addSampleSpaces(cloud: Cloud, past: boolean): void {
  for (const { workspaceId, name, purpose, memberIds, conversation, files } of sampleSpaces) {
    // The first member is the creator and also the author of the files, so memberIds must not be
    // empty.
    const facts = { workspaceId, name, createdBy: memberIds[0]!, idempotencyKey: randomUUID() };
    const { space, chat } = addSpace(cloud, facts, memberIds);
    space.purpose = purpose;
    let turnId = "";
    for (const { minutesAgo, role, text } of conversation) {
      // A message from the user starts a new turn, and the replies after it share its id.
      if (role === "user") turnId = randomUUID();
      const createdAt = timestampFromMs(cloud.now() - minutesAgo * minuteMs);
      const value = { messageId: randomUUID(), role, text };
      chat.log.append({ turnId, createdAt, body: { case: "message", value } });
    }
    // Marks the last turn as finished.
    const turn = create(TurnSchema, { id: turnId, state: "terminal", outcome: "completed" });
    cloud.threads.updateSession(chat, { turn });
    const repository = openRepository(cloud, workspaceId, "space", space.id);
    for (const { minutesAgo, path, file } of past ? files : []) {
      // A copy of the cloud whose clock is set back, so that the file is saved as of then. The
      // real clock isn't touched.
      const then = { ...cloud, now: () => cloud.now() - minutesAgo * minuteMs };
      putFile(then, repository, path, readSample(file), { personId: memberIds[0]! });
    }
  }
}
