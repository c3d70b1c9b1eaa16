import { appendFileSync, existsSync, readFileSync } from "node:fs";
import { create, fromJsonString, type MessageInitShape, toJsonString } from "@bufbuild/protobuf";
import { type Entry, EntrySchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** A thread's entries, in order. The `seq` of an entry is its place, counted from 1. */
export type ThreadLog = {
  readonly length: () => number;
  readonly append: (entry: Omit<MessageInitShape<typeof EntrySchema>, "seq" | "$typeName">) => Entry;
  /** The entries after the place `start`, up to and with the place `end`. */
  readonly between: (start: number, end: number) => Entry[];
  /** Writes what was appended since the last save. */
  readonly save: () => void;
};

/** Long threads are kept as text and read only where somebody looks. */
export function openThreadLog(file: string): ThreadLog {
  let lines: string[] | undefined;
  let saved = 0;
  const read = (): string[] => {
    if (lines) return lines;
    lines = existsSync(file) ? readFileSync(file, "utf8").split("\n").slice(0, -1) : [];
    saved = lines.length;
    return lines;
  };
  return {
    length: () => read().length,
    append: (init) => {
      const entry = create(EntrySchema, { ...init, seq: BigInt(read().length + 1) });
      read().push(toJsonString(EntrySchema, entry));
      return entry;
    },
    between: (start, end) =>
      read()
        .slice(Math.max(start, 0), Math.max(end, 0))
        .map((line) => fromJsonString(EntrySchema, line)),
    save: () => {
      if (!lines || lines.length === saved) return;
      appendFileSync(file, `${lines.slice(saved).join("\n")}\n`);
      saved = lines.length;
    },
  };
}
