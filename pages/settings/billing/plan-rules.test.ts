/*
 * Checks the billing page's rules as plain functions, with messages built in place and nothing
 * rendered or fetched. Most tables feed rows of overrides through one base billing response, so a
 * row names just the fields its case turns on. The offers passed beside it decide what could be
 * bought. The last test follows a plan that is no longer sold from the cards to the size a card
 * shows.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import {
  BillingStore,
  GetBillingResponseSchema,
  OfferingPackageSchema,
  OfferingSchema,
  PlanUnavailableReason,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { canChangePlan, canUpgrade, planAction, planChangeHint, planStatusLine } from "./plan-rules.ts";
import { saleCards, shownPlan } from "./sale-cards.ts";

const { STRIPE, APP_STORE } = BillingStore;
/**
 * The unspecified reason is the enum's zero, so !reason in offered() turns it into a purchasable
 * package.
 */
const { UNSPECIFIED: NONE, ADMINS_ONLY, BILLED_ELSEWHERE, NOT_HIGHER } = PlanUnavailableReason;
/**
 * Only the order of the credits matters to the labels: 20n against 60n makes Pro the upgrade. The
 * prices have to be above 0n, or canChangePlan would pass over the plans of a Stripe customer.
 */
const starter = { id: "starter", name: "Starter", paid: true, priceMicros: 20_000_000n, creditMicros: 20n };
const pro = { id: "pro", name: "Pro", paid: true, priceMicros: 60_000_000n, creditMicros: 60n };
/**
 * Months count from 0, so this is January 31. Noon UTC is the same day in nearly every time zone,
 * which the exact "Jan 31, 2030" below needs.
 */
const date = timestampFromMs(Date.UTC(2030, 0, 31, 12));

/**
 * The overrides come last and win. A row without a store is billed by nobody, and one without a
 * plan is on Starter.
 */
const billingOf = (more: MessageInitShape<typeof GetBillingResponseSchema>) =>
  create(GetBillingResponseSchema, { plan: "starter", plans: [starter, pro], ...more });
/**
 * Each package sells Pro, whatever its reason, so offered(NONE) has nothing new for an
 * organization on Pro.
 */
const offered = (...unavailable: readonly PlanUnavailableReason[]) =>
  unavailable.map((reason) =>
    create(OfferingPackageSchema, { plan: pro, product: "pro", purchasable: !reason, unavailable: reason }),
  );

// The first rows set several fields at once to pin the order: an end beats a pending plan, which
// beats the next one. "gone" isn't among the plans, has no name and falls through to the store's
// line.
test.each([
  [{ store: STRIPE, endsAt: date, pendingPlan: "pro" }, /^Ends .+, then Free$/],
  [{ store: STRIPE, pendingPlan: "pro", nextPlan: "pro" }, /^Moves to Pro once its payment is confirmed$/],
  [{ store: STRIPE, nextPlan: "pro", nextPlanAt: date }, /^Moves to Pro on .+/],
  [{ store: STRIPE, pendingPlan: "gone" }, /^Billed monthly$/],
  [{ store: APP_STORE }, /^Through the App Store$/],
  [{}, /^Free from Zumo$/],
])("a plan with %o says what is going on", (billing, line) => {
  const known = billingOf(billing);
  expect(planStatusLine(known.plans[0]!, known)).toMatch(line);
});

// On Pro, Starter's 20n credits don't exceed 60n, hence "Switch". Once Starter is due, its button
// only names the date, and the current plan's button turns into "Keep".
test.each([
  ["nobody bills yet", { plan: "free" }, ["Choose", "Choose"]],
  ["on Starter", { store: STRIPE }, ["Current plan", "Upgrade"]],
  ["on Pro", { store: STRIPE, plan: "pro" }, ["Switch", "Current plan"]],
  [
    "on Pro until Starter begins",
    { store: STRIPE, plan: "pro", nextPlan: "starter", nextPlanAt: date },
    ["From Jan 31, 2030", "Keep"],
  ],
])("the buttons of Starter and Pro, %s: %o", (_case, more, labels) => {
  const billing = billingOf(more);
  expect(billing.plans.map((plan) => planAction(plan, billing).label)).toEqual(labels);
});

// BILLED_ELSEWHERE alone reads differently for members and admins. Any further reason, such as
// NOT_HIGHER, outranks the pointer to the iPhone.
test.each([
  [[NONE, ADMINS_ONLY], true, "Ask an admin to change it"],
  [[BILLED_ELSEWHERE], false, "Ask an admin to change it"],
  [[BILLED_ELSEWHERE], true, "Change it in Zumo for iPhone"],
  [[BILLED_ELSEWHERE, NOT_HIGHER], true, "Some plans can’t be bought right now"],
  [[NONE], true, ""],
])("packages held back for %j, to an admin: %j", (reasons, isAdmin, hint) => {
  expect(planChangeHint(offered(...reasons), isAdmin)).toBe(hint);
});

// An open invoice blocks the change although Pro is on offer. A due plan allows it although no
// other plan is, since an admin may still want to keep the current one.
test.each([
  ["nobody bills it yet", {}, true],
  ["it is billed here", { store: STRIPE }, true],
  ["its upgrade waits for an invoice", { store: STRIPE, pendingPlan: "pro", pendingInvoiceUrl: "/i" }, false],
  ["it has the only plan on offer", { store: STRIPE, plan: "pro" }, false],
  ["a smaller plan is due", { store: STRIPE, plan: "pro", nextPlan: "starter" }, true],
  ["the App Store bills it", { store: APP_STORE }, false],
])("a plan may change when %s: %s", (_case, billing, mayChange) => {
  expect(canChangePlan(billingOf(billing), { packages: offered(NONE), isUnavailable: false }, true)).toBe(
    mayChange,
  );
});

// With no packages, only an admin's retry is left. On Pro the plans still open, but no listed plan
// has more than 60n credits, so there is no upgrade.
test.each([
  ["an admin", {}, true, [true, true]],
  ["an admin of a paid plan", { store: STRIPE }, true, [true, true]],
  ["an admin with the largest plan", { store: STRIPE, plan: "pro" }, true, [true, false]],
  ["a member", {}, false, [false, false]],
  ["an admin who pays in the App Store", { store: APP_STORE }, true, [false, false]],
])("without prices, %s can still open the plans to try again: %j", (_case, more, isAdmin, expected) => {
  const offer = { packages: [], isUnavailable: true };
  const billing = billingOf(more);
  expect([canChangePlan(billing, offer, isAdmin), canUpgrade(billing, offer, isAdmin)]).toEqual(expected);
});

test("a plan that is no longer sold stays among the cards of who pays for it", () => {
  const max = ["max-130", "max-390"].map((id) => ({ ...pro, id }));
  // Starter's only package isn't purchasable, which empties its card and drops it.
  const offering = create(OfferingSchema, {
    cards: [
      { key: "starter", packages: [{ plan: starter, purchasable: false }] },
      { key: "max", packages: max.map((plan) => ({ plan, product: plan.id, purchasable: true })) },
    ],
  });
  const { plans } = billingOf({});
  expect(saleCards(offering, plans[0], false).map(({ key }) => key)).toEqual(["max"]);
  // Now Starter is paid for, so it comes back as a card of its own, behind those on offer and
  // keyed by the plan's id.
  const cards = saleCards(offering, plans[0], true);
  expect(cards.map(({ key }) => key)).toEqual(["max", "starter"]);

  // No size is chosen for "max" yet, so the focused plan decides. A chosen size goes before it, as
  // the last check shows.
  const choice = { sizes: new Map<string, string>(), focused: "max-390", current: "starter" };
  expect(shownPlan(cards[0]!, choice)?.plan.id).toBe("max-390");
  expect(shownPlan(cards[0]!, { ...choice, sizes: new Map([["max", "max-130"]]) })?.product).toBe("max-130");
});
