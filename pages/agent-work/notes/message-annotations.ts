/*
 * Turns the drafts of one file into the protobuf message that is sent, sorted by where they point.
 */
import { create } from "@bufbuild/protobuf";
import {
  type FileAnnotations,
  FileAnnotationsSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { withoutSlash } from "~/pages/base/workspace-path.ts";
import { inOrder, type NoteDraft } from "./note-draft.ts";

/** The notes on one file as a message carries them. */
export function fileAnnotationsOf(path: string, notes: readonly NoteDraft[]): FileAnnotations {
  // Fields are copied by name: the draft's id stays behind, and a new kind of place goes out only
  // once it is listed here.
  return create(FileAnnotationsSchema, {
    path: withoutSlash(path),
    annotations: inOrder(notes).map(({ page, area, at, span, passage, cells, text, image }) => ({
      ...{ page, area, at, span, passage, cells },
      text: text.trim(),
      imagePath: withoutSlash(image?.path ?? ""),
    })),
  });
}
