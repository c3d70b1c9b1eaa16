import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { messageOf } from "~/pages/threads/log/entry-texts.ts";
import type { Thread } from "~/pages/threads/thread.ts";

/** The entries that a view has no need to show with a motion: those that it began with, and those it saw being written. */
export class SeenEntries {
  #last: bigint | undefined;
  readonly #written = new Set<string>();

  look({ loaded, streaming, entries }: Thread, shown: boolean): void {
    for (const { messageId } of streaming) this.#written.add(messageId);
    if (this.#last === undefined && shown && loaded) this.#last = entries.at(-1)?.seq ?? 0n;
  }

  /** The view began before this entry. */
  isBefore(seq: bigint): boolean {
    return this.#last !== undefined && seq > this.#last;
  }

  has(entry: Entry): boolean {
    const messageId = messageOf(entry)?.messageId;
    return (
      this.#last === undefined ||
      entry.seq <= this.#last ||
      (messageId !== undefined && this.#written.has(messageId))
    );
  }
}
