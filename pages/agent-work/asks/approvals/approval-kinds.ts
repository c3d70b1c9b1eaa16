import {
  type Approval,
  type ApprovalCard,
  ApprovalCardKind,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** A kind that the app doesn't know is shown like a plain request. */
export function approvalKindOf(card: ApprovalCard | undefined): ApprovalCardKind {
  const kind = card?.kind ?? ApprovalCardKind.UNSPECIFIED;
  return ApprovalCardKind[kind] === undefined ? ApprovalCardKind.UNSPECIFIED : kind;
}

/** One decision may cover it together with others: it reaches nothing outside. */
function joinsApprovalGroup({ card }: Approval): boolean {
  const kind = approvalKindOf(card);
  return (
    kind === ApprovalCardKind.PACKAGES ||
    (kind === ApprovalCardKind.COMMAND && card?.hosts.length === 0 && !card.internet)
  );
}

interface ApprovalGroup {
  /** Stays the same while some of the group are decided. */
  readonly key: string;
  readonly group: readonly Approval[];
}

/** What one decision covers: all that one session asks for, unless something of it needs a look of its own. */
export function approvalGroups(approvals: readonly Approval[]): readonly ApprovalGroup[] {
  if (approvals.every(joinsApprovalGroup)) return [{ key: "all", group: approvals }];
  return approvals.map((one) => ({ key: one.id, group: [one] }));
}
