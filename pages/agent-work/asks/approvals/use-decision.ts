import { useMutation } from "@tanstack/react-query";
import { use, useState } from "react";
import type { Approval } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { SessionClientContext } from "~/pages/conversation/live/session-client.ts";

export interface Decision {
  /** What is on its way. */
  readonly deciding: "approve" | "deny" | undefined;
  /** Why it didn't go through, by approval. */
  readonly errors: ReadonlyMap<string, string>;
  readonly decide: (approve: boolean) => void;
}

const noErrors: ReadonlyMap<string, string> = new Map();

/** One decision for several approvals. Those that fail stay to be decided again. */
export function useDecision(
  workspaceId: string,
  approvals: readonly Approval[],
  onDone: () => void,
): Decision {
  const client = use(SessionClientContext);
  const [errors, setErrors] = useState(noErrors);
  const { mutate, isPending, variables } = useMutation({
    mutationFn: async (approve: boolean) => {
      const outcomes = await Promise.allSettled(
        approvals.map(({ id, allowForTask }) =>
          client.decideApproval({
            workspaceId,
            approvalId: id,
            approve,
            forTask: approve && allowForTask,
          }),
        ),
      );
      return new Map(
        outcomes.flatMap((outcome, index) =>
          outcome.status === "rejected" ? [[approvals[index]!.id, errorMessage(outcome.reason)]] : [],
        ),
      );
    },
    onSuccess: (failed) => {
      setErrors(failed);
      if (failed.size === 0) onDone();
    },
  });
  return {
    deciding: isPending ? (variables ? "approve" : "deny") : undefined,
    errors,
    decide: mutate,
  };
}
