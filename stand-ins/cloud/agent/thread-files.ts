import { readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { create, fromJson, type JsonValue, toJson } from "@bufbuild/protobuf";
import { SessionSchema, ViewSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { openThreadLog } from "./thread-log.ts";
import type { Thread } from "./thread.ts";

type SavedThread = Pick<
  Thread,
  "workspaceId" | "personId" | "job" | "run" | "speakerId" | "openFile" | "allowed" | "offer"
> & {
  readonly requestIds: readonly string[];
  readonly view: JsonValue;
};

export function readThread(folder: string, id: string): Thread {
  const saved = JSON.parse(readFileSync(join(folder, `${id}.json`), "utf8")) as SavedThread;
  const view = fromJson(ViewSchema, saved.view);
  return {
    id,
    workspaceId: saved.workspaceId,
    personId: saved.personId,
    job: saved.job,
    log: openThreadLog(logFile(folder, id)),
    requestIds: new Set(saved.requestIds),
    view: { ...view, session: view.session ?? create(SessionSchema, { id }) },
    run: saved.run,
    speakerId: saved.speakerId,
    openFile: saved.openFile,
    allowed: saved.allowed,
    offer: saved.offer,
    processes: new Map(),
  };
}

export function writeThread(folder: string, thread: Thread): void {
  thread.log.save();
  const saved: SavedThread = {
    workspaceId: thread.workspaceId,
    personId: thread.personId,
    job: thread.job,
    run: thread.run,
    speakerId: thread.speakerId,
    openFile: thread.openFile,
    allowed: thread.allowed,
    offer: thread.offer,
    requestIds: [...thread.requestIds],
    view: toJson(ViewSchema, thread.view),
  };
  const file = join(folder, `${thread.id}.json`);
  writeFileSync(`${file}.new`, JSON.stringify(saved));
  renameSync(`${file}.new`, file);
}

export function logFile(folder: string, id: string): string {
  return join(folder, `${id}.log`);
}
