import { useMutation } from "@tanstack/react-query";
import { ConnectionReturn } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import type { Approval, ApprovalCard } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useActiveOrganizationId } from "~/pages/api/credits.ts";
import { connectionClient } from "~/pages/api/clients/connection.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { timestampMs } from "~/pages/conversation/live/model/timestamps.ts";
import { appScheme, openExternalUrl } from "~/pages/platform/media.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { AskCard, AskContextBlock, AskFootBar } from "../sheet/ask-card.tsx";
import { DecideButtons } from "./decide-buttons.tsx";
import { ExpiryFact } from "./expiry-fact.tsx";
import { useHasExpired } from "./use-has-expired.ts";
import type { Decision } from "./use-decision.ts";

interface ConnectApprovalCardProps {
  readonly approval: Approval;
  readonly card: ApprovalCard;
  readonly from: string;
  readonly enter: boolean;
  readonly decision: Decision;
}

/** Connects an outside service: the yes is given by signing in there. */
export function ConnectApprovalCard({ approval, card, from, enter, decision }: ConnectApprovalCardProps) {
  const { callId, expiresAt } = approval;
  const { name, provider, detail } = card;
  const organizationId = useActiveOrganizationId();
  const hasExpired = useHasExpired(expiresAt && timestampMs(expiresAt));
  const start = useMutation({
    mutationFn: () =>
      openExternalUrl(async () => {
        const { authorizationUrl } = await connectionClient.startConnection({
          organizationId,
          provider,
          returnTo: appScheme ? ConnectionReturn.APP : ConnectionReturn.WEB,
          scheme: appScheme ?? "",
          callId,
        });
        return authorizationUrl;
      }),
  });
  const verb = card.reconnect ? "Reconnect" : "Connect";
  const error = start.error ? errorMessage(start.error) : decision.errors.get(approval.id);
  return (
    <AskCard from={from} question={`${verb} ${name}?`} enter={enter}>
      {(detail || start.isSuccess) && (
        <AskContextBlock>
          {detail && <p>{detail}</p>}
          {start.isSuccess && <output>Finish connecting in your browser</output>}
        </AskContextBlock>
      )}
      {error && (
        <div className="px-4">
          <ErrorNotice variant="banner">{error}</ErrorNotice>
        </div>
      )}
      <AskFootBar>
        <ExpiryFact expiresAt={expiresAt} />
        <DecideButtons
          deciding={start.isPending ? "approve" : decision.deciding}
          deny="Not now"
          approve={verb}
          closed={hasExpired}
          onDecide={(approve) => (approve ? start.mutate() : decision.decide(false))}
        />
      </AskFootBar>
    </AskCard>
  );
}
