import { parseRecord } from "~/pages/base/records.ts";

export interface CreatedSpace {
  readonly id: string;
  readonly name: string;
}

/** Reads what the call that creates a Space gave; nothing when there is no new Space. */
export function parseSpaceCreated(result: string): CreatedSpace | undefined {
  const { status, space_id: id, space: name } = parseRecord(result) ?? {};
  return status === "created" && typeof id === "string" && typeof name === "string"
    ? { id, name }
    : undefined;
}
