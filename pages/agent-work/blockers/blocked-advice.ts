/*
 * Turns a task's stop code and status into words about what happened and what helps. The computer
 * and drive codes speak for blocked and failed tasks alike, while a denied step, a forbidden step
 * or an expired approval is told for blocked ones alone. An unknown code gives undefined, just as
 * another status does.
 */
import { openComputersWay } from "~/pages/base/ways.ts";
import type { RunStop } from "./run-stop.ts";

/** What helps a task that ended short of its goal; nothing when its own summary has to do. */
export function describeBlockedAdvice(code: string, status: string, inChat = false): RunStop | undefined {
  if (status !== "blocked" && status !== "failed") return undefined;
  const act = inChat ? "send a message" : "send the task a message";
  // Raises the first letter so that one phrase serves both inside and at the start of a sentence:
  // in a chat, "send a message" becomes "Send a message to go another way."
  const another = `${act[0]!.toUpperCase()}${act.slice(1)} to go another way.`;
  const blocked = (what: string, next: string) => (status === "blocked" ? { what, next } : undefined);
  switch (code) {
    case "denied":
      return blocked("It stopped at a step you denied.", another);
    case "not_allowed":
      return blocked("It stopped at a step Zumo doesn’t allow.", another);
    case "approval_expired":
      return blocked(
        "No one approved its request in time.",
        inChat ? "Send a message to ask again." : "Try again, and it will ask once more.",
      );
    case "computer_unavailable":
      return {
        what: "The computer this task was asked to use isn’t available to you now.",
        next: `Reconnect it, or ${act} to use another computer.`,
        way: openComputersWay,
      };
    case "drive_off":
      return {
        what: "Your Mac’s Zumo drive isn’t on, and tasks on your Mac work only on it.",
        next: `Computers shows how to turn it on; once it is, ${act}.`,
        way: openComputersWay,
      };
    case "computer_lost":
      return {
        what: "The computer this task was working on went offline.",
        next: inChat
          ? "Send a message to continue on another computer."
          : "Try again to continue on another computer.",
      };
    default:
      return undefined;
  }
}
