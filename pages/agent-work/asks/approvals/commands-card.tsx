import { type Approval, ApprovalCardKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AskContextBlock, AskFact, AskFootBar } from "../sheet/ask-card.tsx";
import { ApprovalDetails } from "./approval-details.tsx";
import { approvalKindOf } from "./approval-kinds.ts";
import { commandAccess, commandQuestion, taskDetail } from "./command-question.ts";
import { ConsentCard, ConsentLine } from "./consent-card.tsx";
import { DecideButtons } from "./decide-buttons.tsx";
import type { Decision } from "./use-decision.ts";

interface CommandsCardProps {
  readonly approvals: readonly Approval[];
  readonly from: string;
  readonly enter: boolean;
  readonly task: boolean;
  readonly computer: string;
  readonly decision: Decision;
}

/** Commands and the like: what they reach, and exactly what they are. */
export function CommandsCard({ approvals, from, enter, task, computer, decision }: CommandsCardProps) {
  const [approval] = approvals;
  const detail = taskDetail(approvals, task);
  const access = commandAccess(approvals);
  const kind = approvalKindOf(approval?.card);
  const isInLibrary = kind === ApprovalCardKind.SAVE || kind === ApprovalCardKind.REMOVE;
  return (
    <ConsentCard from={from} question={commandQuestion(approvals, task)} enter={enter}>
      <AskContextBlock>
        {detail && access && <ConsentLine>{`With access to ${access}`}</ConsentLine>}
        {approvals.map((one) => (
          <ApprovalDetails
            key={one.id}
            approval={one}
            titled={detail !== ""}
            error={decision.errors.get(one.id)}
          />
        ))}
      </AskContextBlock>
      <AskFootBar>
        {computer && !isInLibrary && <AskFact>{computer}</AskFact>}
        <DecideButtons deciding={decision.deciding} onDecide={decision.decide} />
      </AskFootBar>
    </ConsentCard>
  );
}
