import { appendFileSync, existsSync, readFileSync } from "node:fs";
import { create, fromJsonString, type MessageInitShape, toJsonString } from "@bufbuild/protobuf";
import { type Entry, EntrySchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** A thread's entries, in order. The `seq` of an entry is its place, counted from 1. */
export interface ThreadLog {
  readonly length: () => number;
  readonly append: (entry: Omit<MessageInitShape<typeof EntrySchema>, "seq" | "$typeName">) => Entry;
  /** The entries after the place `start`, up to and with the place `end`. */
  readonly between: (start: number, end: number) => Entry[];
  /** Writes what was appended since the last save. */
  readonly save: () => void;
}

/** Long threads are kept as they are saved, a line per entry, and read only where somebody looks. */
export function openThreadLog(file: string): ThreadLog {
  let opened: SavedLines | undefined;
  const added: string[] = [];
  let saved = 0;
  const lines = (): SavedLines => (opened ??= readLines(file));
  const length = () => lines().length + added.length;
  return {
    length,
    append: (init) => {
      const entry = create(EntrySchema, { ...init, seq: BigInt(length() + 1) });
      added.push(toJsonString(EntrySchema, entry));
      return entry;
    },
    between: (start, end) => {
      const old = lines();
      const found: Entry[] = [];
      for (let index = Math.max(start, 0); index < Math.min(end, length()); index += 1) {
        const line = index < old.length ? old.at(index) : added[index - old.length]!;
        found.push(fromJsonString(EntrySchema, line));
      }
      return found;
    },
    save: () => {
      if (saved === added.length) return;
      appendFileSync(file, `${added.slice(saved).join("\n")}\n`);
      saved = added.length;
    },
  };
}

interface SavedLines {
  readonly length: number;
  readonly at: (index: number) => string;
}

const lineFeed = 10;

function readLines(file: string): SavedLines {
  const bytes = existsSync(file) ? readFileSync(file) : Buffer.alloc(0);
  const starts = [0];
  for (let end = bytes.indexOf(lineFeed); end >= 0; end = bytes.indexOf(lineFeed, end + 1))
    starts.push(end + 1);
  return {
    length: starts.length - 1,
    at: (index) => bytes.toString("utf8", starts[index], starts[index + 1]! - 1),
  };
}
