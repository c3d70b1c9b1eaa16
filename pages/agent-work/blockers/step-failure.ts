/*
 * Explains a failed step: parseToolError reads its text, and the code found there is matched to
 * the end of a sentence, whether the step had begun, and sometimes a way to mend it. The reason is
 * added to the parsed error, so a caller can still show the step's own message when the code says
 * nothing.
 */
import { buyCreditsWay, connectMacWay, openComputersWay, type Way } from "~/pages/base/ways.ts";
import { parseToolError, type ToolError } from "~/pages/threads/data/tool-errors.ts";

interface StepFailureReason {
  /** The end of a sentence; empty when the code tells nothing. */
  readonly why: string;
  /** The step had begun. */
  readonly ran: boolean;
  readonly way?: Way;
}

/** Reads the text of a failed step, with the reason in words where there are any. */
export function describeStepFailure(text: string): ToolError & StepFailureReason {
  const error = parseToolError(text);
  // A missing gpu flag reads as false. The reason is spread last, so its why and ran win over
  // fields of the same name.
  return { ...error, ...stepFailureReason(error.code, error.gpu === true) };
}

export function stepFailureReason(code: string, gpu = false): StepFailureReason {
  // For steps that never began. The way key is left out, not set to undefined, when none is given.
  const before = (why: string, way?: Way): StepFailureReason => ({ why, ran: false, ...(way && { way }) });
  switch (code) {
    case "denied":
      return before("you denied it");
    case "approval_expired":
      return before("no one approved it in time");
    case "approval_withdrawn":
      return before("it was withdrawn before anyone decided");
    case "not_allowed":
      return before("Zumo doesn’t allow it");
    case "runtime_declined":
      return before("you chose not to install it here");
    case "command_gone":
      return before("the computer it was meant for went away");
    case "no_access":
      return before("you can’t use that computer");
    case "no_computer":
      return before("no computer you can use is connected", connectMacWay());
    case "computer_unavailable":
      return before("the computer it was asked to use isn’t available", openComputersWay);
    case "computer_lost":
      // The one known code whose step had already begun.
      return { why: "the computer it was using went offline", ran: true };
    case "drive_off":
      return before("your Mac’s Zumo drive isn’t on", openComputersWay);
    case "cloud_computer_limit":
      return before(gpu ? "every GPU computer is in use" : "every cloud computer is in use");
    case "no_gpu":
      return before("no GPU computer is free");
    case "gpu_funds":
      return before("a GPU computer needs enough credits for an hour", buyCreditsWay);
    default:
      // An empty why tells the caller to fall back on the message, and an unknown step counts as
      // begun.
      return { why: "", ran: true };
  }
}
