import { packs, planOf } from "~/packages/samples/plans.ts";
import { payCheckout } from "../billing/ledger.ts";
import type { Cloud } from "../cloud.ts";
import { dialogPage, escaped, type Page, send } from "../page.ts";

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
    if (!checkout || checkout.expiresAt <= cloud.now())
      return say("This checkout is closed", "<p>Go back to Zumo and start again.</p>", 404);
    if (method === "POST") payCheckout(cloud, checkout);
    if (checkout.isPaid) return say("Paid", "<p>Thank you. Go back to Zumo. You can close this tab.</p>");
    const pack = packs.find((one) => one.product === checkout.product);
    const { name, dollars } = pack
      ? { ...pack, name: `${pack.credits.toLocaleString("en")} credits` }
      : planOf(checkout.product);
    return say(
      `Zumo ${name}`,
      `<p>$${dollars}${pack ? "" : " a month"}</p><button>Pay ${escaped(`$${dollars}`)}</button>`,
    );
  };
}
