import type { MessageInitShape } from "@bufbuild/protobuf";
import type { ReadSelectorSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { RepositorySource } from "./branches.ts";

/** Which state of a repository a read sees. */
export type Selector = MessageInitShape<typeof ReadSelectorSchema>;

export function branchSelector({ branchId }: Pick<RepositorySource, "branchId">): Selector {
  return { at: { case: "branchId", value: branchId } };
}

/** The files as they were at a revision; as they are now without one. */
export function selectorOf(source: RepositorySource, revisionId: string): Selector {
  return revisionId ? { at: { case: "revisionId", value: revisionId } } : branchSelector(source);
}
