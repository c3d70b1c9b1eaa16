import type { Threads } from "./agent/threads.ts";
import type { Changes } from "./changes.ts";
import type { Clock } from "./clock.ts";
import type { State } from "./state.ts";

/** What every service of the local cloud works with. */
export type Cloud = Pick<Clock, "now" | "pause"> & {
  readonly state: State;
  /** Call after every write: it saves the state and wakes the streams that follow the topics. */
  readonly changed: (...topics: readonly string[]) => void;
  readonly changes: Changes;
  /** Chats and tasks, which are too many to keep in the state. */
  readonly threads: Threads;
  readonly switches: StreamSwitches;
  /**
   * Where the agent stays for as long as it is in here: the description of a step, how far it tells that it has come, a
   * line that a command prints, or the word that it would write next; "*" is everywhere but in the midst of a message.
   */
  readonly heldAt: Set<string>;
  /** Says something to whoever runs the service. */
  readonly tell: (line: string) => void;
  /** Where this service answers, without a trailing "/". */
  readonly origin: () => string;
  /** Where bytes are kept. */
  readonly folder: string;
  /** Fires when the service ends; work in the background stops then. */
  readonly closing: AbortSignal;
};

/** What development and tests do to open streams. Methods are written "EventService/WatchRepository". */
interface StreamSwitches {
  /** Methods whose streams say nothing; "*" is every one. */
  readonly silent: Set<string>;
  /** The next follower that resumes from a cursor is told to start afresh. */
  forgetsCursor: boolean;
}
