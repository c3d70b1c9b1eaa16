/*
 * Renders a warning that names the first ask of the list and counts the rest, or nothing when the
 * list is empty.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { CreditAsk } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { countOf, formatRelativeTime } from "~/pages/ui/format.ts";

/** Members who can't go on, and told the admins so. */
export function CreditAsks({ asks }: { readonly asks: readonly CreditAsk[] }) {
  const [first] = asks;
  if (!first) return null;
  return (
    <p role="status" className="rounded-xl bg-warning-tint px-4 py-3 text-sm">
      <strong className="font-semibold">Your organization is out of credits.</strong>{" "}
      {askText(first, asks.length - 1)}
    </p>
  );
}

function askText({ name, askedAt }: CreditAsk, others: number): string {
  // Zero others is falsy, so the time shows only for a lone ask that has askedAt; three asks give
  // one name and a count of 2.
  if (others) return `${name} and ${countOf(others, "other")} asked for credits.`;
  return `${name} asked for credits${askedAt ? ` ${formatRelativeTime(timestampDate(askedAt))}` : ""}.`;
}
