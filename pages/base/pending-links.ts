import { onOtherPerson } from "./other-person.ts";
import { parseRecord } from "./records.ts";
import { sessionKeys } from "./storage-keys.ts";
import { readStored, writeStored } from "./storage.ts";

const pendingLifeMs = 30 * 60_000;
const doubleClickMs = 500;

/**
 * Where a kept link leads: an address of the app, which the router reads from `href`, or the page that opens links.
 */
type LinkTarget =
  | { readonly to: "/"; readonly href: string }
  | { readonly to: "/open"; readonly search: { readonly link: string } };

// Where the last person was when their session ended is nobody else's place. A link from outside is for whoever signs in.
onOtherPerson(() => {
  if (pendingLink().startsWith("/") && !pendingLinkIsOauth()) takePendingLink();
});

/** Keeps a link to open once the person is signed in and past onboarding. */
export function rememberPendingLink(link: string): void {
  writeStored("session", sessionKeys.link, JSON.stringify({ link, at: Date.now() }));
}

export function takePendingLink(): LinkTarget | undefined {
  const link = pendingLink();
  writeStored("session", sessionKeys.link, undefined);
  if (!link) return undefined;
  return /^\/(?!\/)/.test(link) ? { to: "/", href: link } : { to: "/open", search: { link } };
}

/** Starts the pending link's time again, so that it outlives a long sign-in or onboarding. */
export function keepPendingLink(): void {
  const link = pendingLink();
  if (link) rememberPendingLink(link);
}

export function pendingLinkIsOauth(): boolean {
  return pendingLink().startsWith("/oauth/authorize?");
}

/** The last link the desktop side handed over; `own` when it did not come from outside the app. */
interface HandedLink {
  readonly link: string;
  readonly own: boolean;
}

let isHeld = false;
let lastPress = { link: "", at: -Infinity };

/** Whoever double-clicks a link in another program has it handed over twice, and means it once. */
export function isSecondHalf(link: string): boolean {
  const at = performance.now();
  const isAgain = link === lastPress.link && at - lastPress.at < doubleClickMs;
  lastPress = { link, at };
  return isAgain;
}

export function storeHandedLink({ link, own }: HandedLink): void {
  writeStored("session", sessionKeys.handed, JSON.stringify({ link, own }));
}

export function readHandedLink(): HandedLink | undefined {
  const stored = parseStored(sessionKeys.handed);
  return typeof stored["link"] === "string"
    ? { link: stored["link"], own: stored["own"] === true }
    : undefined;
}

/** Forgets the handed link once it has been opened, unless it is held. */
export function consumeHandedLink(link: string): void {
  if (!isHeld && readHandedLink()?.link === link) writeStored("session", sessionKeys.handed, undefined);
}

/** Keeps the handed link for the rest of the document's life, so that a reload opens it again. */
export function holdHandedLink(): void {
  isHeld = true;
}

function pendingLink(): string {
  const { link, at } = parseStored(sessionKeys.link);
  return typeof link === "string" && typeof at === "number" && Date.now() - at < pendingLifeMs ? link : "";
}

function parseStored(key: string): Readonly<Record<string, unknown>> {
  return parseRecord(readStored("session", key) ?? "") ?? {};
}
