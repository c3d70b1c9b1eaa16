import { useState } from "react";
import {
  type Approval,
  type ApprovalCard,
  ApprovalCardKind,
  WayKind,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { wayForActionKind } from "~/pages/agent-work/blockers/ways.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { isFreshAsk } from "../fresh-ask.ts";
import { AskCard, AskContextBlock, AskFact, AskFootBar } from "../sheet/ask-card.tsx";
import { AskSheetHeadContext } from "../sheet/sheet-head.tsx";
import { ApprovalDetails } from "./approval-details.tsx";
import { approvalGroups, approvalKindOf } from "./approval-kinds.ts";
import {
  budgetText,
  raiseText,
  setupApprovalTitle,
  setupText,
  spaceCreationTitle,
  workPriceText,
} from "./approval-texts.ts";
import { commandAccess, commandQuestion, taskDetail } from "./command-question.ts";
import { ConnectApprovalCard } from "./connect-approval-card.tsx";
import { DecideButtons } from "./decide-buttons.tsx";
import { ExpiryFact } from "./expiry-fact.tsx";
import { approvedSpaceCalls, SpaceApprovalContext } from "./space-approval.tsx";
import { type Decision, useDecision } from "./use-decision.ts";
import { WorkApprovalCard } from "./work-approval-card.tsx";

interface ApprovalsCardProps {
  readonly workspaceId: string;
  /** All that one session asks for. */
  readonly approvals: readonly Approval[];
  /** Who asks; empty for the chat's own agent. */
  readonly from?: string;
  /** The computer of that session, for approvals that name none. */
  readonly on?: string;
  /** That computer is in the cloud. */
  readonly remote?: boolean;
  /** They belong to a task of the chat. */
  readonly task?: boolean;
  /** Every decision has gone out. */
  readonly onDone: () => void;
}

/** What the agent may do only when the person says so. */
export function ApprovalsCard({ approvals, ...shared }: ApprovalsCardProps) {
  const [enter] = useState(() => isFreshAsk(approvals[0]?.createdAt));
  return approvalGroups(approvals).map((group, index) => {
    const card = <ApprovalGroup key={group[0]!.id} {...shared} approvals={group} enter={enter} />;
    if (index === 0) return card;
    return (
      <AskSheetHeadContext key={group[0]!.id} value="above">
        {card}
      </AskSheetHeadContext>
    );
  });
}

interface ApprovalGroupProps extends ApprovalsCardProps {
  readonly enter: boolean;
}

function ApprovalGroup({ approvals, ...shared }: ApprovalGroupProps) {
  const { workspaceId, from = "", enter, onDone } = shared;
  const decision = useDecision(workspaceId, approvals, onDone);
  const [approval, ...others] = approvals as readonly [Approval, ...Approval[]];
  const { card } = approval;
  const kind = approvalKindOf(card);
  const single = { from, enter, approval, decision };

  if (others.length > 0) return <CommandsCard {...shared} approvals={approvals} decision={decision} />;
  if (!card || isPlain(card)) return <PlainCard {...single} />;
  const { work, budget } = card;
  if (work?.files.some(({ nanousd }) => nanousd > 0n)) {
    const error = decision.errors.get(approval.id);
    return (
      <WorkApprovalCard {...single} workspaceId={workspaceId} work={work} budget={budget} error={error} />
    );
  }
  const facts = { ...single, card, computer: computerFact(card, shared) };
  if (budget && (kind === ApprovalCardKind.BUDGET || budget.raiseNanousd > 0n))
    return <BudgetCard {...facts} />;
  if (work) return <ProgramCard {...facts} />;
  if (kind === ApprovalCardKind.SPACE) return <SpaceCard {...facts} />;
  if (kind === ApprovalCardKind.CONNECT) return <ConnectApprovalCard {...facts} />;
  if (kind === ApprovalCardKind.SETUP) return <SetupCard {...facts} />;
  return <CommandsCard {...shared} approvals={approvals} decision={decision} />;
}

function isPlain({ kind, work, budget }: ApprovalCard): boolean {
  return (
    approvalKindOf({ kind } as ApprovalCard) === ApprovalCardKind.UNSPECIFIED ||
    kind === ApprovalCardKind.TOOL ||
    (kind === ApprovalCardKind.WORK && !work) ||
    (kind === ApprovalCardKind.BUDGET && !budget)
  );
}

/** Where it would run; a task tells that on its own card. */
function computerFact(
  card: ApprovalCard | undefined,
  { on = "", remote = false, task = false }: Pick<ApprovalsCardProps, "on" | "remote" | "task">,
): string {
  const name = card?.computer || on;
  if (task || !name) return "";
  return remote ? `${name}, in the cloud` : name;
}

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

function PlainCard({ from, enter, approval, decision }: SingleProps) {
  const { card, expiresAt } = approval;
  const isTool = card?.kind === ApprovalCardKind.TOOL;
  const isUnknown = approvalKindOf(card) === ApprovalCardKind.UNSPECIFIED;
  const question = isTool ? card.detail.trim() : isUnknown ? card?.title : "";
  const wayKind = card?.way ?? WayKind.UNSPECIFIED;
  const waits = wayKind !== WayKind.UNSPECIFIED;
  return (
    <AskCard from={from} question={question || "Allow this request?"} enter={enter}>
      {((isUnknown && card?.detail) || !waits) && (
        <AskContextBlock>
          {isUnknown && card?.detail && <p>{card.detail}</p>}
          {!waits && <ApprovalDetails approval={approval} titled />}
        </AskContextBlock>
      )}
      <Failure text={decision.errors.get(approval.id)} />
      <AskFootBar>
        <ExpiryFact expiresAt={expiresAt} />
        <DecideButtons
          deciding={decision.deciding}
          onDecide={decision.decide}
          {...(waits && { deny: "Stop", waits, way: wayForActionKind(wayKind) })}
        />
      </AskFootBar>
    </AskCard>
  );
}

function Failure({ text }: { readonly text: string | undefined }) {
  return (
    text && (
      <div className="px-4">
        <ErrorNotice variant="banner">{text}</ErrorNotice>
      </div>
    )
  );
}

function BudgetCard({ from, enter, approval, card, computer, decision }: FactsProps) {
  const budget = card.budget!;
  const { work } = card;
  return (
    <AskCard from={from} question={budgetText(budget)} enter={enter}>
      {work && (
        <AskContextBlock>
          <p>{[work.title.trim(), workPriceText(work.price)].filter(Boolean).join(" · ")}</p>
          <ApprovalDetails approval={approval} titled />
        </AskContextBlock>
      )}
      <Failure text={decision.errors.get(approval.id)} />
      <AskFootBar>
        {work && computer && <AskFact>{computer}</AskFact>}
        <DecideButtons
          deciding={decision.deciding}
          deny="Stop"
          approve={`Raise to ${raiseText(budget)}`}
          onDecide={decision.decide}
        />
      </AskFootBar>
    </AskCard>
  );
}

function ProgramCard({ from, enter, approval, card, computer, decision }: FactsProps) {
  return (
    <AskCard from={from} question={card.work?.title.trim() || "Run this program?"} enter={enter}>
      <AskContextBlock>
        <p>{workPriceText(card.work?.price)}</p>
        <ApprovalDetails approval={approval} titled error={decision.errors.get(approval.id)} />
      </AskContextBlock>
      <AskFootBar>
        {computer && <AskFact>{computer}</AskFact>}
        <DecideButtons deciding={decision.deciding} onDecide={decision.decide} />
      </AskFootBar>
    </AskCard>
  );
}

function SpaceCard({ from, enter, approval, card, decision }: FactsProps) {
  return (
    <AskCard from={from} question={spaceCreationTitle(card.name)} enter={enter}>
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
    </AskCard>
  );
}

function SetupCard({ from, enter, approval, card, decision }: FactsProps) {
  const error = decision.errors.get(approval.id);
  return (
    <AskCard from={from} question={setupApprovalTitle(card.name, card.computer)} enter={enter}>
      {(card.installs.length > 0 || error) && (
        <AskContextBlock>
          {card.installs.length > 0 && <p>{setupText(card)}</p>}
          {error && <p className="text-danger-fg">This didn’t go through: {error}</p>}
        </AskContextBlock>
      )}
      <AskFootBar>
        <DecideButtons deciding={decision.deciding} onDecide={decision.decide} />
      </AskFootBar>
    </AskCard>
  );
}

interface CommandsCardProps extends ApprovalGroupProps {
  readonly decision: Decision;
}

/** Commands and the like: what they reach, and exactly what they are. */
function CommandsCard({ approvals, decision, from = "", enter, ...place }: CommandsCardProps) {
  const { task = false } = place;
  const [approval] = approvals;
  const detail = taskDetail(approvals, task);
  const access = commandAccess(approvals);
  const kind = approvalKindOf(approval?.card);
  const isInLibrary = kind === ApprovalCardKind.SAVE || kind === ApprovalCardKind.REMOVE;
  const computer = isInLibrary ? "" : computerFact(approval?.card, place);
  return (
    <AskCard from={from} question={commandQuestion(approvals, task)} enter={enter}>
      <AskContextBlock>
        {detail && access && <p>With access to {access}</p>}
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
        {computer && <AskFact>{computer}</AskFact>}
        <DecideButtons deciding={decision.deciding} onDecide={decision.decide} />
      </AskFootBar>
    </AskCard>
  );
}
