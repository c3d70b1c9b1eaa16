import {
  type Approval,
  type ApprovalCard,
  ApprovalCardKind,
  WayKind,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { wayForActionKind } from "~/pages/base/ways.ts";
import { AskContextBlock, AskFact, AskFailure, AskFootBar } from "../sheet/ask-card.tsx";
import { ApprovalDetails } from "./approval-details.tsx";
import { approvalKindOf } from "./approval-kinds.ts";
import { setupApprovalTitle, setupText, spaceCreationTitle } from "./approval-texts.ts";
import { ConsentCard, ConsentLine } from "./consent-card.tsx";
import { DecideButtons } from "./decide-buttons.tsx";
import { ExpiryFact } from "./expiry-fact.tsx";
import { approvedSpaceCalls, SpaceApprovalContext } from "./space-approval.tsx";
import type { Decision } from "./use-decision.ts";
import { budgetText, raiseText, workPriceText } from "./work-texts.ts";

interface SingleProps {
  readonly from: string;
  readonly enter: boolean;
  readonly approval: Approval;
  readonly decision: Decision;
}

interface FactsProps extends SingleProps {
  readonly card: ApprovalCard;
  readonly computer: string;
}

export function PlainCard({ from, enter, approval, decision }: SingleProps) {
  const { card, expiresAt } = approval;
  const isTool = card?.kind === ApprovalCardKind.TOOL;
  const isUnknown = approvalKindOf(card) === ApprovalCardKind.UNSPECIFIED;
  const question = isTool ? card.detail.trim() : isUnknown ? card?.title : "";
  const wayKind = card?.way ?? WayKind.UNSPECIFIED;
  const waits = wayKind !== WayKind.UNSPECIFIED;
  return (
    <ConsentCard from={from} question={question || "Allow this request?"} enter={enter}>
      {((isUnknown && card?.detail) || !waits) && (
        <AskContextBlock>
          {isUnknown && card?.detail && <ConsentLine>{card.detail}</ConsentLine>}
          {!waits && <ApprovalDetails approval={approval} titled />}
        </AskContextBlock>
      )}
      <AskFailure>{decision.errors.get(approval.id)}</AskFailure>
      <AskFootBar>
        <ExpiryFact expiresAt={expiresAt} />
        <DecideButtons
          deciding={decision.deciding}
          onDecide={decision.decide}
          {...(waits && { deny: "Stop", waits, way: wayForActionKind(wayKind) })}
        />
      </AskFootBar>
    </ConsentCard>
  );
}

export function BudgetCard({ from, enter, approval, card, computer, decision }: FactsProps) {
  const budget = card.budget!;
  const { work } = card;
  return (
    <ConsentCard from={from} question={budgetText(budget)} enter={enter}>
      {work && (
        <AskContextBlock>
          <ConsentLine>
            {[work.title.trim(), workPriceText(work.price)].filter(Boolean).join(" · ")}
          </ConsentLine>
          <ApprovalDetails approval={approval} titled />
        </AskContextBlock>
      )}
      <AskFailure>{decision.errors.get(approval.id)}</AskFailure>
      <AskFootBar>
        {work && computer && <AskFact>{computer}</AskFact>}
        <DecideButtons
          deciding={decision.deciding}
          deny="Stop"
          approve={`Raise to ${raiseText(budget)}`}
          onDecide={decision.decide}
        />
      </AskFootBar>
    </ConsentCard>
  );
}

export function ProgramCard({ from, enter, approval, card, computer, decision }: FactsProps) {
  return (
    <ConsentCard from={from} question={card.work?.title.trim() || "Run this program?"} enter={enter}>
      <AskContextBlock>
        <p>{workPriceText(card.work?.price)}</p>
        <ApprovalDetails approval={approval} titled error={decision.errors.get(approval.id)} />
      </AskContextBlock>
      <AskFootBar>
        {computer && <AskFact>{computer}</AskFact>}
        <DecideButtons deciding={decision.deciding} onDecide={decision.decide} />
      </AskFootBar>
    </ConsentCard>
  );
}

export function SpaceCard({ from, enter, approval, card, decision }: FactsProps) {
  return (
    <ConsentCard from={from} question={spaceCreationTitle(card.name)} enter={enter}>
      <SpaceApprovalContext card={card} error={decision.errors.get(approval.id)} />
      <AskFootBar>
        <DecideButtons
          deciding={decision.deciding}
          deny="Not now"
          approve="Create Space"
          onDecide={(approve) => {
            // Before the answer: the Space may be there sooner than it.
            if (approve) approvedSpaceCalls.add(approval.callId);
            decision.decide(approve);
          }}
        />
      </AskFootBar>
    </ConsentCard>
  );
}

export function SetupCard({ from, enter, approval, card, decision }: FactsProps) {
  const error = decision.errors.get(approval.id);
  return (
    <ConsentCard from={from} question={setupApprovalTitle(card.name, card.computer)} enter={enter}>
      {(card.installs.length > 0 || error) && (
        <AskContextBlock>
          {card.installs.length > 0 && <ConsentLine>{setupText(card)}</ConsentLine>}
          {error && <p className="text-danger-fg">This didn’t go through: {error}</p>}
        </AskContextBlock>
      )}
      <AskFootBar>
        <DecideButtons deciding={decision.deciding} onDecide={decision.decide} />
      </AskFootBar>
    </ConsentCard>
  );
}
