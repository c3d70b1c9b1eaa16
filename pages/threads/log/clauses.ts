import { groupBy } from "~/pages/base/group-by.ts";
import { countOf } from "~/pages/ui/format.ts";
import { closedAskVerbs } from "../words/closed-ask-verbs.ts";
import { joinWithAnd } from "../words/join-with-and.ts";
import type { TaskAct } from "./task-index.ts";

/** A piece of a clause: words, or a task to link to. */
export type ClausePiece = string | Pick<TaskAct, "taskId" | "title">;

/** One thing that an agent's message stands for besides its text. */
export interface Clause {
  readonly key: string;
  readonly verb: string;
  readonly body: readonly ClausePiece[];
}

const taskActVerbs = { started: "Started", answered: "Answered", stopped: "Stopped" } as const;
const mostTasks = 3;

/** Tells what the agent did with its tasks; tasks with the same fate share a clause. */
export function taskActClauses(marks: readonly TaskAct[]): readonly Clause[] {
  const groups = groupBy(taskActsOf(marks), ({ acts }) => acts.join(" "));
  return [...groups].map(([key, tasks]) => {
    const verbs = tasks[0]!.acts.map((act, index) =>
      index === 0 ? taskActVerbs[act] : taskActVerbs[act].toLowerCase(),
    );
    const links = tasks.map(({ taskId, title }) => ({ taskId, title }));
    const isLong = links.length > mostTasks;
    const left = links.length - (mostTasks - 1);
    const shown = isLong ? [...links.slice(0, mostTasks - 1), `${left} more`] : links;
    return { key, verb: joinWithAnd(verbs).join(""), body: joinWithAnd<ClausePiece>(shown) };
  });
}

interface TaskActs extends Pick<TaskAct, "taskId" | "title"> {
  readonly acts: readonly TaskAct["act"][];
}

/** What was done with each task, in order; the same again right away says nothing new. */
function taskActsOf(marks: readonly TaskAct[]): readonly TaskActs[] {
  const tasks = groupBy(marks, ({ taskId }) => taskId);
  return [...tasks].map(([taskId, all]) => ({
    taskId,
    title: all[0]!.title,
    acts: all.map(({ act }) => act).filter((act, index, acts) => act !== acts[index - 1]),
  }));
}

/** A question or an approval that is over. */
export interface ClosedAskItem {
  readonly id: string;
  /** Milliseconds since the epoch. */
  readonly at: number;
  readonly state: string;
  readonly verb: string;
  readonly about: string;
  /** In one line. */
  readonly answer?: string;
  readonly noun: "question" | "command" | "request";
}

/** One ask is told whole, several are counted. */
export function closedAskClauses(items: readonly ClosedAskItem[]): readonly Clause[] {
  const [first] = items;
  if (!first) return [];
  if (items.length === 1) {
    const { id, verb, about, answer } = first;
    return [{ key: `ask-${id}`, verb, body: [`“${about}”${answer ? `: ${answer}` : ""}`] }];
  }
  const kinds = groupBy(items, ({ noun }) => noun === "question");
  return [...kinds.values()].flatMap((kind) => {
    const noun = kind.every((item) => item.noun === kind[0]!.noun) ? kind[0]!.noun : "request";
    const sorted = kind.toSorted((one, other) => placeOf(one.state) - placeOf(other.state));
    const states = groupBy(sorted, ({ state }) => state);
    return [...states.values()].map((group, index) => {
      const count = group.length;
      const words = index === 0 ? countOf(count, noun) : String(count);
      return { key: `ask-${group[0]!.id}`, verb: group[0]!.verb, body: [words] };
    });
  });
}

const states = Object.keys(closedAskVerbs);

function placeOf(state: string): number {
  const place = states.indexOf(state);
  return place < 0 ? states.length : place;
}
