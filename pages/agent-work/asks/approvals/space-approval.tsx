import type { ApprovalCard } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { ExactText } from "~/pages/ui/exact-text.tsx";
import { AskContextBlock } from "../sheet/ask-card.tsx";
import { ConsentLine } from "./consent-card.tsx";

interface SpaceApprovalContextProps {
  readonly card: ApprovalCard;
  readonly error: string | undefined;
}

/** Calls that create a Space which the person allowed here, and will be taken into. */
export const approvedSpaceCalls = new Set<string>();

export function SpaceApprovalContext({ card, error }: SpaceApprovalContextProps) {
  const { detail, members, brief } = card;
  return (
    <AskContextBlock>
      <ConsentLine>{detail + (members.length > 0 ? ` With ${members.join(", ")}.` : "")}</ConsentLine>
      {brief && (
        <div className="grid gap-1">
          <p className="text-meta">Your first message there</p>
          <blockquote className="border-s-2 border-line ps-3 whitespace-pre-line">
            <ExactText>{brief}</ExactText>
          </blockquote>
        </div>
      )}
      {error && <p className="text-danger-fg">This didn’t go through: {error}</p>}
    </AskContextBlock>
  );
}
