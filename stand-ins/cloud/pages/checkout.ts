/*
 * Shows a checkout and takes its payment at one address: GET shows the price and a button, and the
 * button posts back to the same address. The ledger decides what can be paid and records the
 * payment; the code here only picks the words and the price.
 */
import { introduction, packs, planOf } from "~/packages/samples/plans.ts";
import { billingOf, isFirstPlan, isPayable, payCheckout } from "../billing/ledger.ts";
import type { Cloud } from "../cloud.ts";
import { dialogPage, escaped, type Page, send } from "../page.ts";
import type { CheckoutRecord } from "../records.ts";

/** The pages of the payment provider. No money moves: "Pay" counts as paid. */
export function checkoutPages(cloud: Cloud): Page {
  return ({ url, method }, response) => {
    const say = (title: string, content: string, status = 200) =>
      send(response, status, "text/html", dialogPage(title, content));
    if (url.pathname === "/billing-portal")
      return say("Payment details", "<p>Cards and invoices would be managed here.</p>");
    const id = /^\/checkout\/([\w-]+)$/.exec(url.pathname)?.[1];
    if (!id) return false;
    const checkout = cloud.state.checkouts.find((one) => one.id === id);
    // Payment comes before the checks below, so the same answer can already say "Paid". As isPaid
    // is tested before isPayable, reloading a paid checkout shows the thanks and not the closed
    // page.
    if (checkout && method === "POST") payCheckout(cloud, checkout);
    if (checkout?.isPaid) return say("Paid", "<p>Thank you. Go back to Zumo. You can close this tab.</p>");
    if (!checkout || !isPayable(cloud, checkout))
      return say("This checkout is closed", "<p>Go back to Zumo and start again.</p>", 404);
    const pack = packs.find((one) => one.product === checkout.product);
    // A product that isn't among the packs is taken for a plan. The third value is the amount on
    // the button, which can differ from the monthly price.
    const [name, price, dollars] = pack
      ? [`${pack.credits.toLocaleString("en")} credits`, `$${pack.dollars}`, pack.dollars]
      : planPrice(cloud, checkout);
    return say(`Zumo ${name}`, `<p>${price}</p><button>Pay ${escaped(`$${dollars}`)}</button>`);
  };
}

function planPrice(cloud: Cloud, { organizationId, product }: CheckoutRecord) {
  const { name, dollars } = planOf(product);
  const monthly = `$${dollars} a month`;
  // The introductory price applies only to one plan, and only while it would be the organization's
  // first.
  if (product !== introduction.plan || !isFirstPlan(billingOf(cloud, organizationId)))
    return [name, monthly, dollars] as const;
  const { days, dollars: first } = introduction;
  return [name, `$${first} for the first ${days} days, then ${monthly}`, first] as const;
}
