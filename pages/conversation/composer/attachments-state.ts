import { createContext } from "react";
import type { FileAnnotations } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** What a chat's next message carries besides its text. One for the composer and for sending. */
export interface AttachmentsState {
  /** Paths in the chat's repository, without a leading slash; a folder's ends in one. */
  readonly references: readonly { readonly path: string }[];
  readonly messageAnnotations: readonly FileAnnotations[];
  /** What an upload is doing right now; empty while none runs. */
  readonly progress: string;
  /** A note carries an image that isn't uploaded yet. */
  readonly unsavedAnnotations: boolean;
  /** Drops what a message has taken along. What was added since stays. */
  readonly clear: (sent: readonly string[]) => void;
}

const nothingAttached: AttachmentsState = {
  references: [],
  messageAnnotations: [],
  progress: "",
  unsavedAnnotations: false,
  clear: () => {},
};

export const AttachmentsContext = createContext(nothingAttached);
