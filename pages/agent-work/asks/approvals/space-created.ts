import { isRecord } from "~/pages/base/records.ts";

export interface CreatedSpace {
  readonly id: string;
  readonly name: string;
}

/** Reads what the call that creates a Space gave; nothing when there is no new Space. */
export function parseSpaceCreated(result: string): CreatedSpace | undefined {
  let told: unknown;
  try {
    told = JSON.parse(result);
  } catch {
    return undefined;
  }
  if (!isRecord(told) || told["status"] !== "created") return undefined;
  const { space_id: id, space: name } = told;
  return typeof id === "string" && typeof name === "string" ? { id, name } : undefined;
}
