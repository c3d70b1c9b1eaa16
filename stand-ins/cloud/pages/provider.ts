/*
 * Plays the part of the sign-in provider between the app's request and its redirect address. An
 * open attempt shows a list of accounts; the chosen one is posted back to the same address, and
 * the browser is redirected with either a code or an error. Both outcomes are recorded on the
 * attempt, which closes it.
 */
import { randomBytes } from "node:crypto";
import type { Cloud } from "../cloud.ts";
import { normalAddress } from "../email-address.ts";
import { dialogPage, escaped, type Page, type PageRequest, send } from "../page.ts";
import type { BrowserSignInRecord } from "../records.ts";

/** The page of an outside sign-in provider, where a person chooses the account to sign in with. */
export function providerPages(cloud: Cloud): Page {
  return async (request, response) => {
    if (request.url.pathname !== "/sign-in") return false;
    // An attempt is open while it has no code and isn't used, so going back and choosing again
    // finds nothing.
    const attempt = cloud.state.browserSignIns.find(
      (one) => one.id === request.url.searchParams.get("attempt") && one.code === "" && !one.used,
    );
    if (!attempt) return send(response, 404, "text/html", "<p>This sign-in is over. Go back to Zumo.</p>");
    if (request.method !== "POST") return send(response, 200, "text/html", accountPage(cloud, attempt));
    response.writeHead(303, { location: await answer(cloud, attempt, request) }).end();
    return true;
  };
}

async function answer(cloud: Cloud, attempt: BrowserSignInRecord, request: PageRequest): Promise<string> {
  const email = normalAddress(new URLSearchParams((await request.body()).toString()).get("email") ?? "");
  // Setting parameters on a URL keeps a query that the redirect address already has. The state
  // goes back unchanged in both cases, so the app can match the answer to its request.
  const back = new URL(attempt.redirectUri);
  back.searchParams.set("state", attempt.state);
  const error = refusalOf(cloud, email);
  if (error) {
    // A refused attempt gets no code, so this mark is what closes it.
    attempt.used = true;
    back.searchParams.set("error", error);
  } else {
    // The email is kept with the code, so whoever redeems the code can find the chosen account.
    attempt.email = email;
    attempt.code = randomBytes(24).toString("base64url");
    back.searchParams.set("code", attempt.code);
  }
  cloud.changed();
  return back.href;
}

function refusalOf(cloud: Cloud, email: string): string {
  // The Cancel button sends no address, so it ends here too.
  if (!email.includes("@")) return "canceled";
  // An address with a plus sign is refused only when no person has it yet; existing people can
  // still sign in with theirs.
  return email.includes("+") && !cloud.state.people.some((one) => one.email === email) ? "plus" : "";
}

function accountPage(cloud: Cloud, attempt: BrowserSignInRecord): string {
  const name = attempt.provider === "google" ? "Google" : "Apple";
  // Each account is a submit button, so the one that is clicked sends its own value as the email.
  // People without a name are shown by their address.
  const accounts = cloud.state.people.map(
    ({ email, name: person }) =>
      `<button name="email" value="${escaped(email)}">${escaped(person || email)}<small>${escaped(email)}</small></button>`,
  );
  return dialogPage(
    `Sign in with ${name}`,
    `${accounts.join("")}<button name="email" value="">Cancel</button>`,
  );
}
