/*
 * Exercises plans, credits and roles against a running cloud, through typed clients for the calls
 * and plain fetches for the checkout pages, where a POST is the payment. Tests move the cloud's
 * clock with pass to reach the end of a week, a month or a grant, and use spend to charge work
 * directly to the ledger. Within a test the steps build on each other, so their order matters.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { BillingService } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { AdjustmentKind, GrantSource, WalletService } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { sampleOrganizations } from "~/packages/samples/studio.ts";
import { spend } from "../billing/ledger.ts";
import { clientOf, failureOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const running = testCloud();
const organizationId = sampleOrganizations[0].id;

test("a plan changes only once it is paid, and a lower one waits for the next month", async () => {
  const billing = clientOf(BillingService, running.origin, await signIn(running.origin));
  const { invoiceUrl } = await billing.changePlan({ organizationId, product: "max-130" });
  // The invoice exists but nobody has paid it, so the old plan has to stay in force with the new
  // one merely pending.
  expect(await billing.getBilling({ organizationId })).toMatchObject({
    plan: "pro",
    pendingPlan: "max-130",
    pendingInvoiceUrl: invoiceUrl,
  });
  // Another admin chooses it in the same moment.
  expect(await billing.changePlan({ organizationId, product: "max-130" })).toMatchObject({ invoiceUrl });
  await fetch(invoiceUrl, { method: "POST" });
  expect(await billing.getBilling({ organizationId })).toMatchObject({ plan: "max-130", pendingPlan: "" });

  // A lower plan opens no checkout. It is noted as nextPlan and takes over when the paid period
  // ends.
  await billing.changePlan({ organizationId, product: "starter" });
  expect(await billing.getBilling({ organizationId })).toMatchObject({
    plan: "max-130",
    nextPlan: "starter",
  });
  // No month is longer than 31 days, so the paid period is over whichever month it began in.
  running.pass(31 * 24 * 60 * 60_000);
  expect(await billing.getBilling({ organizationId })).toMatchObject({ plan: "starter", nextPlan: "" });
});

test("the first paid plan begins with a week for a dollar, and the free credits come only once", async () => {
  const token = await signIn(running.origin, "newcomer@example.com");
  const made = await clientOf(OrganizationService, running.origin, token).createOrganization({
    name: "Kiln",
    slug: "kiln",
  });
  const { id } = made.organization!;
  const billing = clientOf(BillingService, running.origin, token);
  const wallet = clientOf(WalletService, running.origin, token);
  const week = 7 * 24 * 60 * 60_000;
  // Both helpers ask the service anew on each call, since the test compares the answers before and
  // after a payment.
  const starter = async () =>
    (await billing.getBilling({ organizationId: id })).plans.find((plan) => plan.id === "starter");
  const usage = async () => (await wallet.getWallet({ organizationId: id })).planUsage!;

  const work = { model: "deep", name: "Deep thinking", kind: "thinking", computeSeconds: 0 } as const;
  spend(running.cloud, id, { ...work, chargedMicros: 500_000 });
  running.pass(5 * week);
  // 500,000 micros spent and 1,500,000 left make 2,000,000. Five weeks have brought nothing back,
  // so free credits don't refill with time.
  expect(await usage()).toMatchObject({ remainingMicros: 1_500_000n });
  expect((await usage()).resetsAt).toBeUndefined();

  expect(await starter()).toMatchObject({ introPriceMicros: 1_000_000n, introDays: 7 });
  const { url } = await billing.createCheckout({ organizationId: id, product: "starter" });
  // The "<" right after the price pins down where the amount ends: "$19" or "$1.50" would not
  // match.
  expect(await (await fetch(url)).text()).toContain("Pay $1<");
  await fetch(url, { method: "POST" });
  // The first period lasts the week that was paid for, not a month, so the usage resets seven days
  // from now.
  expect(timestampMs((await usage()).resetsAt!)).toBe(running.cloud.now() + week);
  expect(await starter()).toMatchObject({ introPriceMicros: 0n });

  // The move to the free plan waits until the paid week is over, which is why the clock has to
  // pass one more week.
  await billing.changePlan({ organizationId: id, product: "free" });
  running.pass(week);
  // The same 1,500,000 as before the purchase: coming back to the free plan continues the old
  // credits and doesn't hand out 2,000,000 again.
  expect(await usage()).toMatchObject({ remainingMicros: 1_500_000n });
  expect(await starter()).toMatchObject({ introPriceMicros: 0n });
});

test("nobody pays for what is being paid for, or for a plan below the one that was bought meanwhile", async () => {
  const token = await signIn(running.origin, "founder@example.com");
  const founded = { name: "Slip", slug: "slip-studio" };
  const made = await clientOf(OrganizationService, running.origin, token).createOrganization(founded);
  const own = { organizationId: made.organization!.id };
  const billing = clientOf(BillingService, running.origin, token);
  const checkout = async (product: string) => (await billing.createCheckout({ ...own, product })).url;
  const starter = await checkout("starter");
  // Asking again for a product whose checkout is still open leads to the same page, so two tabs
  // don't become two payments.
  expect(await checkout("starter")).toBe(starter);
  await fetch(await checkout("pro"), { method: "POST" });
  // The starter page was opened before pro was paid. Paying it now would lower the plan, so the
  // page has to be closed.
  expect(await (await fetch(starter, { method: "POST" })).text()).toContain("This checkout is closed");
  expect(await billing.getBilling(own)).toMatchObject({ plan: "pro" });

  const buy = () => billing.createTopUp({ ...own, product: "credits-10" });
  const { url } = await buy();
  expect(await buy()).toMatchObject({ url });
  await fetch(url, { method: "POST" });
  // A paid checkout isn't reused, because buying the same credits a second time is a purchase of
  // its own.
  expect(await buy()).not.toMatchObject({ url });
});

test("bought credits arrive once, after the payment, and pay off a debt first", async () => {
  const token = await signIn(running.origin);
  const wallet = clientOf(WalletService, running.origin, token);
  const work = { model: "deep", name: "Deep thinking", kind: "thinking", computeSeconds: 0 } as const;
  // This is 100 dollars in micros, enough to push the balance below zero, as the expectation below
  // makes sure.
  spend(running.cloud, organizationId, { ...work, chargedMicros: 100_000_000 });
  const before = await wallet.getWallet({ organizationId });
  expect(before.balanceMicros).toBeLessThan(0n);

  const { url } = await clientOf(BillingService, running.origin, token).createTopUp({
    organizationId,
    product: "credits-50",
  });
  await fetch(url, { method: "POST" });
  // The repeated payment has to change nothing; otherwise the balance would rise by 110,000,000
  // instead of 55,000,000.
  await fetch(url, { method: "POST" });
  const after = await wallet.getWallet({ organizationId });
  // The purchase is added to the negative balance. From -20,000,000, for example, 55,000,000 would
  // leave 35,000,000.
  expect(after.balanceMicros).toBe(before.balanceMicros + 55_000_000n);
  expect(after.grants.filter((one) => one.source === GrantSource.TOP_UP)).toHaveLength(
    before.grants.length + 1,
  );
});

test("credits that expire leave the wallet, and stand in the activity as a positive amount", async () => {
  const wallet = clientOf(WalletService, running.origin, await signIn(running.origin));
  // Read before the clock moves, because expired grants vanish from the wallet and their remaining
  // amounts are needed for the comparison below.
  const bought = (await wallet.getWallet({ organizationId })).grants;
  expect(bought).not.toHaveLength(0);
  running.pass(400 * 24 * 60 * 60_000);
  expect((await wallet.getWallet({ organizationId })).grants).toEqual([]);
  const { activity } = await wallet.listWalletActivity({ organizationId, pageSize: 10 });
  // The entry is matched to its grant by id, so it doesn't matter which of several expired grants
  // comes first.
  expect(activity[0]).toMatchObject({
    kind: AdjustmentKind.EXPIRY,
    amountMicros: bought.find(({ id }) => id === activity[0]!.grantId)!.remainingMicros,
  });
});

test("a member may look, but not buy", async () => {
  const token = await signIn(running.origin, "priya@tidewater.example");
  const billing = clientOf(BillingService, running.origin, token);
  expect((await billing.getBilling({ organizationId })).plan).toBe("pro");
  // The organization is on a paid plan and the product exists, so the person's role is what the
  // refusal rests on.
  const refused = await failureOf(billing.createTopUp({ organizationId, product: "credits-10" }));
  expect(refused.code).toBe(Code.PermissionDenied);
});
