import { type JsonValue, toJson } from "@bufbuild/protobuf";
import {
  type FileAnnotations,
  FileAnnotationsSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { askFilesPlace } from "~/pages/base/files-place.ts";

export type FilesViewed = ReturnType<typeof askFilesPlace>;

/** What a message says. */
export interface MessageContent {
  /** With its quotes. */
  readonly text: string;
  /** Repository paths; a folder's ends with "/". */
  readonly attachments: readonly string[];
  readonly annotations: readonly FileAnnotations[];
}

/** Where a message was written. It may come back there after the person has moved on. */
export interface SendingPlace {
  readonly workspaceId: string;
  readonly sessionId: string;
  readonly draftKey: string;
}

/** What the person changed in an agent page and didn't submit there; it goes along with the next message. */
export interface UnsentPage {
  readonly ui: string;
  readonly value: JsonValue;
  /** Under which it is kept, and since when. */
  readonly key: string;
  readonly at: number;
}

/** A repeat of a message that failed must not become a second one. */
export function isSameMessage(one: MessageContent, other: MessageContent): boolean {
  return fingerprint(one) === fingerprint(other);
}

function fingerprint({ text, attachments, annotations }: MessageContent): string {
  const notes = annotations.map((one) => toJson(FileAnnotationsSchema, one));
  return JSON.stringify([text, attachments, notes]);
}
