/*
 * Shows what was remembered and forgotten in one chat, and takes a single change back. Both
 * methods resolve the thread through threadFor first and then narrow the shared list in
 * cloud.state.memories to that thread's id, so a call id from another chat is not found. Undoing
 * marks the record instead of removing it, and the answer carries the record as it then stands.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import type { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import type { MemoryChangeSchema } from "~/packages/api/gen/zumo/context/v1/memory_pb.ts";
import { threadFor } from "../agent/access.ts";
import { noteMemory } from "../agent/memory-file.ts";
import type { Cloud } from "../cloud.ts";
import type { MemoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

type MemoryMethods = Pick<ServiceImpl<typeof ContextService>, "listMemoryChanges" | "undoMemoryChange">;

/** What the agent remembered and forgot in a chat. */
export function memoryMethods(cloud: Cloud): MemoryMethods {
  const changesOf = (sessionId: string) => cloud.state.memories.filter((one) => one.sessionId === sessionId);
  return {
    listMemoryChanges({ workspaceId, sessionId }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      return { changes: changesOf(thread.id).map((one) => changeMessage(cloud, one)) };
    },

    undoMemoryChange({ workspaceId, sessionId, callId }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      const change = changesOf(thread.id).find((one) => one.callId === callId);
      if (!change) throw refusal(Code.NotFound, "This memory is no longer kept.");
      // Undoing twice, or undoing a change that a newer one has overtaken, alters no record and is
      // no error. The caller reads from undoneAt and changedSince what holds.
      if (!hasChangedSince(cloud, change) && !change.undoneAt) {
        change.undoneAt = cloud.now();
        noteMemory(cloud, thread, change.description, change.forgot);
      }
      cloud.changed();
      return { change: changeMessage(cloud, change) };
    },
  };
}

/** Only the newest change of a memory can be taken back. */
function hasChangedSince({ state }: Cloud, change: MemoryRecord): boolean {
  // Relies on the list being in order of age. If A and then B changed the same name for the same
  // owner, A counts as changed since until B is undone, because an undone record's undoneAt is no
  // longer 0.
  const later = state.memories.slice(state.memories.indexOf(change) + 1);
  return later.some(
    (one) => one.ownerId === change.ownerId && one.name === change.name && one.undoneAt === 0,
  );
}

function changeMessage(cloud: Cloud, change: MemoryRecord): MessageInitShape<typeof MemoryChangeSchema> {
  // Keeps ownerId out of the answer.
  const { ownerId: _, createdAt, undoneAt, ...shown } = change;
  return {
    ...shown,
    createdAt: timestampFromMs(createdAt),
    undoneAt: undoneAt ? timestampFromMs(undoneAt) : undefined,
    changedSince: hasChangedSince(cloud, change),
  };
}
