/*
 * Answers a dictation with a fixed sentence and gives the loudness peaks of a sound file in a
 * repository. Both methods go through an access check before they look at anything else. Peaks
 * come from a prepared preview if there is one, and otherwise from the stored bytes.
 */
import { Code, type ServiceImpl } from "@connectrpc/connect";
import type { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { soundPeaks } from "../agent/sounds.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { readContent } from "../files/contents.ts";
import { repositoryFor } from "../files/repositories.ts";
import { preparedPreview } from "../files/sample-contents.ts";
import { nodeAtPath, treeAt } from "../files/tree.ts";
import { refusal } from "../refusal.ts";

type SoundMethods = Pick<ServiceImpl<typeof SessionService>, "transcribeDictation" | "getSoundPeaks">;

/** Bytes that hold less than a word. */
const shortRecording = 2_000;

/** What is heard in a recording, and how loud a sound is along the way. */
export function soundMethods(cloud: Cloud): SoundMethods {
  return {
    transcribeDictation({ workspaceId, audio, format }, context) {
      workspaceMemberOf(cloud, context, workspaceId);
      // Connect also takes JSON, where bytes travel as base64 text; only the binary form passes
      // here.
      if (!context.requestHeader.get("content-type")?.startsWith("application/proto"))
        throw refusal(Code.InvalidArgument, "Sound can only be sent as it is.");
      if (!["webm", "ogg", "m4a"].includes(format))
        throw refusal(Code.InvalidArgument, "This kind of recording can’t be transcribed.");
      // The bytes are measured, not listened to: 1,999 give no text, 2,000 give the sentence.
      return { text: audio.length < shortRecording ? "" : "Make the opening shot a little slower." };
    },

    getSoundPeaks({ workspaceId, repositoryId, path, revisionId }, context) {
      const { repository } = repositoryFor(cloud, context, { workspaceId, repoId: repositoryId });
      const index = repository.revisions.findIndex((one) => one.id === revisionId);
      // An id that no revision has gives -1, which must not reach `treeAt` as an index; it gets
      // undefined instead.
      const tree = treeAt(repository, index < 0 ? undefined : index);
      const node = nodeAtPath(tree, repository.rootId, path);
      const admission = cloud.state.admissions[node?.admissionId ?? ""];
      // Covers both a path without a node and a node whose admission isn't in the state.
      if (!admission) throw refusal(Code.NotFound, "This file is no longer here.");
      return preparedPreview(admission.contentId).peaks ?? soundPeaks(readContent(cloud, admission));
    },
  };
}
