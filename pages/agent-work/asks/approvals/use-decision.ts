import { useMutation } from "@tanstack/react-query";
import { use } from "react";
import type { Approval } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";

export interface Decision {
  /** What is on its way. */
  readonly deciding: "approve" | "deny" | undefined;
  /** Why it didn't go through, by approval. */
  readonly errors: ReadonlyMap<string, string>;
  readonly decide: (approve: boolean) => void;
}

/** Why decisions didn't go through, by approval. It outlives the cards, which change as approvals come and go. */
export type DecisionErrors = readonly [
  errors: ReadonlyMap<string, string>,
  change: (change: (errors: ReadonlyMap<string, string>) => ReadonlyMap<string, string>) => void,
];

/** One decision for several approvals. Those that fail stay to be decided again. */
export function useDecision(
  workspaceId: string,
  approvals: readonly Approval[],
  [errors, changeErrors]: DecisionErrors,
  onDone: () => void,
): Decision {
  const client = use(SessionClientContext);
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
    onMutate: () => {
      const decided = new Set(approvals.map(({ id }) => id));
      changeErrors((before) => new Map([...before].filter(([id]) => !decided.has(id))));
    },
    onSuccess: (failed) => {
      changeErrors((before) => new Map([...before, ...failed]));
      if (failed.size === 0) onDone();
    },
  });
  return {
    deciding: isPending ? (variables ? "approve" : "deny") : undefined,
    errors,
    decide: mutate,
  };
}
