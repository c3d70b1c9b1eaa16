/*
 * Merges an agent message marked as cut into the agent's next message of the same turn. The joined
 * text appears at the later entry, under its ids, while entries in between keep their places.
 */
import type { Entry, Message } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** Joined copies, kept so that an unchanged row stays the same value. */
const copies = new WeakMap<Entry, { readonly before: string; readonly entry: Entry }>();

/** Makes one message of each that the agent was cut off in and went on with. */
export function joinCutMessages(entries: readonly Entry[]): readonly Entry[] {
  const joined: (Entry | undefined)[] = [];
  let last: { readonly entry: Entry; readonly message: Message; readonly place: number } | undefined;
  let hasCut = false;
  for (const entry of entries) {
    let shown = entry;
    if (entry.body.case === "message") {
      const message = entry.body.value;
      const goesOn =
        last?.message.cut &&
        last.message.role === "agent" &&
        message.role === "agent" &&
        last.entry.turnId === entry.turnId;
      if (last && goesOn) {
        // The slot is emptied rather than removed, so that places counted from the array's length
        // stay right until the final filter.
        joined[last.place] = undefined;
        hasCut = true;
        shown = withTextBefore(entry, message, textOf(last.entry));
      }
      // `entry` holds the text joined so far and `message` the original with its own `cut` flag,
      // so a chain of cuts adds up: "One, ", then "One, two, ", then "One, two, three".
      last = { entry: shown, message, place: joined.length };
    }
    joined.push(shown);
  }
  return hasCut ? joined.filter((entry) => entry !== undefined) : entries;
}

function textOf({ body }: Entry): string {
  return body.case === "message" ? body.value.text : "";
}

function withTextBefore(entry: Entry, message: Message, before: string): Entry {
  const known = copies.get(entry);
  if (known?.before === before) return known.entry;
  const value = { ...message, text: before + message.text };
  const copy: Entry = { ...entry, body: { case: "message", value } };
  copies.set(entry, { before, entry: copy });
  return copy;
}
