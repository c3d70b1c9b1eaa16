/*
 * Pins down the billing rules on small generated messages: matching a purchase, comparing packs,
 * the share of plan credits used, the activity's hints and the fallback names. Amounts are bigints
 * in micros, where 1,000 micros make one credit, so 5_000_000n stands for 5,000 credits.
 */
import { create, fromJson } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import { CreditPackSchema } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import {
  AdjustmentKind,
  GetWalletResponseSchema,
  GrantSource,
  PlanUsageSchema,
  WalletActivitySchema,
} from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import {
  activityHint,
  arrivedTopUp,
  creditSourceName,
  percentUsed,
  savingPercent,
  walletActivityKind,
} from "./credit-rules.ts";

const { GRANT, EXPIRY } = AdjustmentKind;

test("only a new purchase of the same size counts as the one that was awaited", () => {
  // Each grant below differs from this one in a single respect, so each rejection has one cause: a
  // known id, another amount or another source.
  const bought = { source: GrantSource.TOP_UP, amountMicros: 5_000_000n };
  const arrived = (...grants: readonly object[]) =>
    arrivedTopUp(
      { micros: 5_000_000n, known: ["earlier"] },
      create(GetWalletResponseSchema, { grants: [...grants] }),
    );
  expect(arrived({ ...bought, id: "earlier" })).toBeUndefined();
  expect(arrived({ ...bought, id: "other", amountMicros: 1n })).toBeUndefined();
  expect(arrived({ ...bought, id: "gift", source: GrantSource.SUPPORT })).toBeUndefined();
  // The known grant comes first here, so the search has to pass over it instead of stopping at the
  // first of the right size.
  expect(arrived({ ...bought, id: "earlier" }, { ...bought, id: "new" })).toBe("new");
});

test("a larger pack tells what it saves", () => {
  const pack = (dollars: number, credits: number) =>
    create(CreditPackSchema, {
      priceMicros: BigInt(dollars * 1_000_000),
      creditMicros: BigInt(credits * 1000),
    });
  const small = pack(5, 5000);
  // For 10 dollars and 12,000 credits, the first pack's rate would ask 12 dollars, and 2/12 is cut
  // to 16. For 9,000 credits it would ask 9, so the pack is dearer and the result is negative.
  expect(
    [small, pack(10, 12_000), pack(90, 100_000), pack(10, 9000)].map((one) => savingPercent(one, small)),
  ).toEqual([0, 16, 10, -11]);
  expect(savingPercent(small, undefined)).toBe(0);
});

// The rows cover a plan without credits, which must not divide by zero, plain use (190 of 200),
// and an overdrawn plan, where 250 of 200 is held at 100.
test.each([
  [0n, 0n, 0],
  [200n, 10n, 95],
  [200n, -50n, 100],
])("of %d credits with %d left, %d percent are used", (amountMicros, remainingMicros, percent) => {
  expect(percentUsed(create(PlanUsageSchema, { amountMicros, remainingMicros }))).toBe(percent);
});

test("each line of the activity tells what became of its credits", () => {
  const createdAt = timestampFromMs(Date.UTC(2030, 0, 31, 12));
  const item = (id: string, grantId: string, kind: AdjustmentKind, amountMicros: bigint) =>
    create(WalletActivitySchema, { id, grantId, kind, amountMicros, createdAt });
  const expired = item("1", "old", EXPIRY, 2_000_000n);
  const old = item("2", "old", GRANT, 5_000_000n);
  const open = item("3", "open", GRANT, 5_000_000n);
  const spent = item("4", "spent", GRANT, 5_000_000n);
  const all = [expired, old, open, spent];
  // Only "open" is still in the wallet, so "old" and "spent" have to be explained by the activity
  // alone.
  const wallet = create(GetWalletResponseSchema, {
    grants: [{ id: "open", amountMicros: 5_000_000n, remainingMicros: 1_000_000n }],
  });
  expect(all.map((one) => activityHint(one, all, wallet))).toEqual([
    expect.stringMatching(/^Unused from .+2030/),
    "3,000 used",
    "4,000 used, 1,000 left",
    "None left",
  ]);
});

test("credits of a kind that only a newer service knows still have a line", () => {
  const { kind, source } = fromJson(WalletActivitySchema, { kind: 99, source: 99 });
  expect([creditSourceName(source), walletActivityKind(kind).verb]).toEqual(["Credits", "added"]);
});
