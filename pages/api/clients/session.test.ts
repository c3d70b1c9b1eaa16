/*
 * Checks that an answer to the agent whose reply got lost can be given again without an error,
 * while a changed answer is refused.
 */
import "~/pages/api/testing/engine.ts";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, test, vi } from "vitest";
import { appTransport } from "../app-transport.ts";
import { sessionClient } from "./session.ts";

const silent = new ConnectError("", Code.DeadlineExceeded);
const notPending = new ConnectError(
  "This request is no longer waiting for an answer.",
  Code.FailedPrecondition,
  {
    "x-request-id": "1",
    "x-zumo-error-code": "not_pending",
  },
);

test.each([
  {
    asked: "an approval",
    say: (approve: boolean) => sessionClient.decideApproval({ approvalId: "film", approve }),
  },
  {
    asked: "a question",
    say: (yes: boolean) => sessionClient.answerQuestion({ questionId: "film", answer: yes ? "Yes" : "No" }),
  },
])(
  "after the answer to $asked got lost, the same counts as said, and another one as too late",
  async ({ say }) => {
    // The first call is lost and each later one is told that nothing is pending. Only the repeat
    // of the lost request may turn that refusal into success; the opposite answer must get it as
    // it is.
    vi.spyOn(appTransport, "unary").mockRejectedValueOnce(silent).mockRejectedValue(notPending);
    await expect(say(true)).rejects.toBe(silent);
    await expect(say(false)).rejects.toBe(notPending);
    await expect(say(true)).resolves.toBeDefined();
  },
);
