/*
 * Maps the code of a stopped run to what happened, what to do next and, for some codes, where to
 * do it. The Place adjusts the wording to a task or a chat, and to whether a message can be sent
 * from where the person is. Whether a retry may help is decided by a separate list that the switch
 * doesn't consult, so a new code has to be considered in both. A code in neither reads as
 * "couldn't finish" and counts as retryable.
 */
import { supportAddress } from "~/pages/base/support-address.ts";
import { billingWay, buyCreditsWay, connectMacWay, type Way } from "~/pages/base/ways.ts";

/** Why the agent stopped, what the person can do next, and where. */
export interface RunStop {
  readonly what: string;
  readonly next: string;
  /**
   * Absent where there is no screen to lead to, as for "account_restricted".
   */
  readonly way?: Way;
}

interface Place {
  /** A task stopped, not a chat's reply. */
  readonly task?: boolean;
  /** The person is where a message can be sent. */
  readonly here?: boolean;
  /** The agent's. */
  readonly name?: string;
  /** The person can't buy credits and has to ask an admin. */
  readonly ask?: boolean;
}

export function describeRunStop(
  code: string,
  { task = false, here = true, name = "Zumo", ask = false }: Place = {},
): RunStop {
  // This one is a sentence by itself, while the next two finish a sentence that starts with
  // something to do first. With here false, "storage_full" gives "Change your plan or free up
  // space, then open it to keep going."
  const retry = here ? "Send a message to try again." : "Open it to try again.";
  const goOn = here ? "then send a message to keep going." : "then open it to keep going.";
  const tryAgain = here ? "then send a message to try again." : "then open it to try again.";
  switch (code) {
    case "insufficient_funds":
      return {
        what: "Your organization is out of credits.",
        next: `${ask ? "Ask an admin for credits" : "Buy credits or change plan"}, ${goOn}`,
        way: buyCreditsWay,
      };
    case "storage_full":
      return {
        what: "Your organization’s storage is full.",
        next: `Change your plan or free up space, ${goOn}`,
        way: billingWay,
      };
    case "account_restricted":
      return { what: "Your account is restricted.", next: `Write to ${supportAddress} for help.` };
    case "no_computer":
      return {
        what: "No computer you can use is connected to your organization.",
        next: `Connect a Mac, ${tryAgain}`,
        way: connectMacWay(),
      };
    case "plan_required":
      return {
        what: `Your plan doesn’t include the model this ${task ? "task" : "chat"} uses.`,
        next: `Change your plan, ${tryAgain}`,
        way: billingWay,
      };
    case "model_unavailable":
      return { what: "The model isn’t available right now.", next: retry };
    case "model_refused":
      return { what: "The model declined to answer.", next: retry };
    case "model_context_limit":
      return {
        what: task
          ? "The task had too much for the model to read at once."
          : "That was too much for the model to read at once.",
        next: here
          ? "Send long text as a file, or in parts."
          : "Open it, then send long text as a file or in parts.",
      };
    case "provider_request_limit":
      return { what: "The model failed too many times in a row.", next: retry };
    case "run_abandoned":
      return { what: `The ${task ? "task" : "reply"} was interrupted.`, next: retry };
    case "model_failed":
    case "model_empty_response":
    case "model_bad_finish":
      return { what: "The model ran into a problem.", next: retry };
    default:
      // Unknown codes land here, the one place that uses name: "Milo couldn’t finish." for a chat,
      // "The task couldn’t finish." for a task.
      return { what: `${task ? "The task" : name} couldn’t finish.`, next: retry };
  }
}

/** What happened and what comes next, as one text. */
export function blockerSentence(code: string, place?: Place): string {
  // Without a place, the defaults apply: a chat's reply, a message can be sent, and no admin has
  // to be asked.
  const { what, next } = describeRunStop(code, place);
  return `${what} ${next}`;
}

/** Stops that would come again at once: something has to change first. */
const lastingCodes: ReadonlySet<string> = new Set([
  "insufficient_funds",
  "storage_full",
  "account_restricted",
  "plan_required",
  "gpu_funds",
  "no_computer",
  "computer_unavailable",
  "drive_off",
  "no_access",
  "denied",
  "not_allowed",
  "runtime_declined",
  "model_refused",
  "model_context_limit",
]);

/** Whether simply trying again may help. */
export function isRetryableRunCode(code: string): boolean {
  // Codes not listed count as retryable: "model_failed" gives true, "denied" false.
  return !lastingCodes.has(code);
}
