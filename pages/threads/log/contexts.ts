import { createContext } from "react";
import { SharedValue } from "~/pages/base/shared-value.ts";
import { noAgentPages } from "./agent-pages.ts";
import type { CallFacts } from "./call-facts.ts";
import type { Clause } from "./clauses.ts";
import type { TaskAct } from "./task-index.ts";
import type { ThoughtSpan } from "./thought-spans.ts";

// What a thread tells its rows. Outside of one, rows show all they have.

const nothingKnown: CallFacts = {
  standings: new Map(),
  texts: new Map(),
  logged: new Map(),
  plans: new Map(),
  quiet: "",
  lastAsk: "",
  offer: undefined,
  live: false,
};

export const CallFactsContext = createContext(new SharedValue(nothingKnown));

/** The calls whose failure nobody needs to see. */
export const QuietCallsContext = createContext(new SharedValue<ReadonlySet<string>>(new Set()));

interface Thoughts {
  /** By block: the steps that fold. */
  readonly thoughts: ReadonlyMap<string, ThoughtSpan>;
  /** The block that the agent is working on; empty while it isn't. */
  readonly live: string;
  /** The blocks that the person opened. */
  readonly open: ReadonlySet<string>;
}

export const ThoughtsContext = createContext(
  new SharedValue<Thoughts>({ thoughts: new Map(), live: "", open: new Set() }),
);

export const ToggleThoughtsContext = createContext<(block: string) => void>(() => undefined);

/** What the agent is doing now, in words; empty when there is nothing to tell. */
export const FoldStatusContext = createContext(new SharedValue(""));

/** What the agent did with its tasks, by the message that tells of it. */
export const TaskMarksContext = createContext(
  new SharedValue<ReadonlyMap<string, readonly TaskAct[]>>(new Map()),
);

/** The questions and requests that ended, by the message under which they are told. */
export const AskClausesContext = createContext(
  new SharedValue<ReadonlyMap<string, readonly Clause[]>>(new Map()),
);

export const AgentPagesContext = createContext(new SharedValue(noAgentPages));

/** The row was there when the thread opened, or was seen being written: it comes without a motion. */
export const SettledContext = createContext(true);
