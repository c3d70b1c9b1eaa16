import { useQueryClient } from "@tanstack/react-query";
import { use } from "react";
import type { Approval } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { startRequest, useSentRequests } from "~/pages/api/use-request.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { tellIfTooLate } from "../tell-if-too-late.ts";

export interface Decision {
  /** What is on its way, or has arrived for all. */
  readonly deciding: "approve" | "deny" | undefined;
  /** Why it didn't go through, by approval. */
  readonly errors: ReadonlyMap<string, string>;
  readonly decide: (approve: boolean) => void;
}

const kind = "decision";

/**
 * One decision for several approvals. Each is known by itself, as others may join them meanwhile. Those that fail stay to
 * be decided again.
 */
export function useDecision(
  workspaceId: string,
  approvals: readonly Approval[],
  onDone: () => void,
): Decision {
  const client = use(SessionClientContext);
  const cache = useQueryClient();
  const decisions = useSentRequests<boolean>(kind);
  const own = approvals.map(({ id }) => decisions.get(id));
  const shown = own.find((one) => one?.isPending) ?? own[0];
  const isDeciding = shown?.isPending || own.every((one) => one?.isSuccess);

  const decide = async (approve: boolean): Promise<void> => {
    const open = approvals.filter(({ id }) => !decisions.get(id)?.isSuccess);
    const arrived = await Promise.all(
      open.map(({ id, allowForTask }) => {
        const send = () =>
          tellIfTooLate(
            client.decideApproval({
              workspaceId,
              approvalId: id,
              approve,
              forTask: approve && allowForTask,
            }),
          );
        return startRequest(cache, { about: [kind, id], send }, approve);
      }),
    );
    if (arrived.every(Boolean)) onDone();
  };
  return {
    deciding: isDeciding ? (shown?.sent ? "approve" : "deny") : undefined,
    errors: new Map(
      approvals.flatMap(({ id }) => {
        const error = decisions.get(id)?.error;
        return error ? [[id, errorMessage(error)]] : [];
      }),
    ),
    decide: (approve) => void decide(approve),
  };
}
