/*
 * Asks a person to allow a connection and sends the browser back with proof of it. The attempt
 * must already be in the state; allowing it gives it a random ticket, which travels back in the
 * query beside the attempt's id.
 */
import { randomBytes } from "node:crypto";
import type { Cloud } from "../cloud.ts";
import { outsideServices } from "../outside-services.ts";
import { dialogPage, escaped, type Page, send } from "../page.ts";

/** Where a person lets the app into an outside service. */
export function connectPages(cloud: Cloud): Page {
  return ({ url, method }, response) => {
    const id = /^\/connect\/([\w-]+)$/.exec(url.pathname)?.[1];
    if (!id) return false;
    // An attempt that has its ticket no longer matches, so each can be allowed once.
    const attempt = cloud.state.connectionAttempts.find((one) => one.id === id && !one.ticket);
    const provider = outsideServices.find((one) => one.id === attempt?.provider);
    if (!attempt || !provider)
      return send(response, 404, "text/html", dialogPage("This page is closed", "<p>Go back to Zumo.</p>"));
    if (method !== "POST") {
      const content = `<p>${escaped(provider.description)}</p><button>Allow</button>`;
      return send(response, 200, "text/html", dialogPage(`Connect ${provider.name} to Zumo`, content));
    }
    attempt.ticket = randomBytes(24).toString("base64url");
    cloud.changed();
    const query = new URLSearchParams({ attempt: attempt.id, ticket: attempt.ticket });
    // A 303 makes the browser follow with GET instead of repeating the POST.
    response.writeHead(303, { location: `${attempt.returnAddress}?${query.toString()}` }).end();
    return true;
  };
}
