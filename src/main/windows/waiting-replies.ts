import { readFileSync, rmSync, writeFileSync } from "node:fs";
import type { UnsentReply } from "~/packages/agreed/page-messages.ts";
import { listOf, recordOf, textOf } from "~/src/shared/unknown-values.ts";

export function readReplies(file: string): readonly UnsentReply[] {
  try {
    return listOf(JSON.parse(readFileSync(file, "utf8")))
      .map(recordOf)
      .map(({ link, reply }) => ({ link: textOf(link), reply: textOf(reply) }));
  } catch {
    return [];
  }
}

/** Done when it returns, since the app may be quitting. Where the disk refuses, the replies are still in memory. */
export function writeReplies(file: string, replies: readonly UnsentReply[]): void {
  try {
    if (replies.length > 0) writeFileSync(file, JSON.stringify(replies), { mode: 0o600 });
    else rmSync(file, { force: true });
  } catch {}
}
