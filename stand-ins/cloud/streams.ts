import type { HandlerContext } from "@connectrpc/connect";
import { signedInOrKey } from "./caller.ts";
import type { Cloud } from "./cloud.ts";

/** Followers give a stream up after 25 s of silence. */
const wordMs = 8_000;

/**
 * Yields what `read` gives, at once and after every change of the topic, and a word in between so that
 * the stream never falls silent. `read` keeps its own cursor.
 */
export async function* follow<Message>(
  cloud: Cloud,
  context: HandlerContext,
  topic: string,
  read: () => readonly Message[],
  word: () => Message,
): AsyncGenerator<Message> {
  const method = `${context.service.typeName.split(".").at(-1)}/${context.method.name}`;
  while (!context.signal.aborted) {
    // A stream ends with the session or key that opened it.
    signedInOrKey(cloud, context);
    const seen = cloud.changes.count(topic);
    if (!cloud.switches.silent.has(method) && !cloud.switches.silent.has("*")) {
      const messages = read();
      yield* messages.length > 0 ? messages : [word()];
    }
    await cloud.changes.next(topic, seen, wordMs, context.signal);
  }
}
