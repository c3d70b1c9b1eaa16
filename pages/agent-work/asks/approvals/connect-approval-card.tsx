import { useState } from "react";
import type { Approval, ApprovalCard } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { useRequest } from "~/pages/api/use-request.ts";
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import { startConnection, StartStatus } from "~/pages/settings/connections/start-connection.tsx";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { AskContextBlock, AskFailure, AskFootBar } from "../sheet/ask-card.tsx";
import { ConsentCard, ConsentLine } from "./consent-card.tsx";
import { DecideButtons } from "./decide-buttons.tsx";
import { ExpiryFact } from "./expiry-fact.tsx";
import type { Decision } from "./use-decision.ts";
import { useHasExpired } from "./use-has-expired.ts";

interface ConnectApprovalCardProps {
  readonly approval: Approval;
  readonly card: ApprovalCard;
  readonly from: string;
  readonly enter: boolean;
  readonly decision: Decision;
}

/** Connects an outside service: the yes is given by signing in there. */
export function ConnectApprovalCard({ approval, card, from, enter, decision }: ConnectApprovalCardProps) {
  const { callId, createdAt, expiresAt } = approval;
  const { name, provider, detail } = card;
  const organizationId = useActiveOrganizationId();
  // Counted from when the card shows: this computer's clock may be wrong, and the service refuses what comes too late.
  const [shownAt] = useState(Date.now);
  const hasExpired = useHasExpired(expiresAt && shownAt + timestampMs(expiresAt) - timestampMs(createdAt));
  const connection = useRequest({
    about: ["connect", approval.id],
    send: () => startConnection({ organizationId, provider, callId }),
  });
  const verb = card.reconnect ? "Reconnect" : "Connect";
  const error = connection.error ? errorMessage(connection.error) : decision.errors.get(approval.id);
  return (
    <ConsentCard from={from} question={`${verb} ${name}?`} enter={enter}>
      {(detail || connection.answer) && (
        <AskContextBlock>
          {detail && <ConsentLine>{detail}</ConsentLine>}
          {connection.answer && (
            <StartStatus name={name} {...connection.answer}>
              Finish connecting in your browser
            </StartStatus>
          )}
        </AskContextBlock>
      )}
      <AskFailure>{error}</AskFailure>
      <AskFootBar>
        <ExpiryFact expiresAt={expiresAt} />
        <DecideButtons
          deciding={connection.isPending ? "approve" : decision.deciding}
          deny="Not now"
          approve={verb}
          closed={hasExpired}
          onDecide={(approve) => (approve ? void connection.start() : decision.decide(false))}
        />
      </AskFootBar>
    </ConsentCard>
  );
}
