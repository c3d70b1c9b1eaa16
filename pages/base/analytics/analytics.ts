/*
 * Feeds the page's events into one AnalyticsQueue, started when the module loads, and supplies
 * what the queue needs from the browser: storage, the clock, visibility and the sending call. A
 * purchase runs in order: trackPaywallShown gives a paywall, trackPurchaseStarted takes it, and
 * the function that returns is called with the outcome. Where there is no document, no queue
 * exists and the events go nowhere, though callers still get their return values.
 */
import { timestampNow } from "@bufbuild/protobuf/wkt";
import {
  AnalyticsStore,
  BillingPeriod,
  ExportDestination,
  PurchaseKind,
  type OfferingPlacement,
  type PurchaseOutcome,
  type Screen,
} from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { Offering, Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { analyticsClient } from "~/pages/api/clients/analytics.ts";
import { localKeys } from "../storage-keys.ts";
import { readStored, storedKeys, writeStored } from "../storage.ts";
import { AnalyticsQueue, type AnalyticsEventKind, type AnalyticsStorage } from "./queue.ts";
import { exportKindOfMime } from "./screens.ts";

const productsInEvent = 16;

const queue = typeof document === "undefined" ? undefined : startQueue();

export function trackEvent(
  kind: AnalyticsEventKind,
  ids?: { readonly sessionId?: string; readonly spaceId?: string },
): void {
  queue?.track(kind, ids);
}

export function setAnalyticsUser(user: string): void {
  queue?.setUser(user);
}

export function setAnalyticsScreen(screen: Screen): void {
  queue?.setScreen(screen);
}

/** Answers the whole milliseconds since the call. */
export function startStopwatch(): () => number {
  const startedAt = performance.now();
  // The performance clock doesn't jump when the system time is changed, so a duration can't turn
  // negative.
  return () => Math.round(performance.now() - startedAt);
}

/**
 * The kind comes from the file's name, even though the helper speaks of a MIME type.
 */
export function trackFileExported(fileName: string, count: number): void {
  const value = { destination: ExportDestination.SAVE, kind: exportKindOfMime(fileName), count };
  trackEvent({ case: "fileExported", value });
}

/** One showing of the plans; the purchases that come of it carry its id. */
export interface Paywall {
  readonly paywallId: string;
  readonly placement: OfferingPlacement;
  readonly offering: string;
}

export function trackPaywallShown(placement: OfferingPlacement, offering: Offering): Paywall {
  const paywall = { paywallId: crypto.randomUUID(), placement, offering: offering.id };
  // Keeps the order of the cards and of the packages in them, and cuts after the first 16 that can
  // be bought.
  const products = offering.cards
    .flatMap(({ packages }) => packages)
    .filter(({ purchasable }) => purchasable)
    .map(({ product }) => product)
    .slice(0, productsInEvent);
  trackEvent({ case: "paywallShown", value: { ...paywall, store: AnalyticsStore.STRIPE, products } });
  return paywall;
}

/** The returned function records how the purchase ended. */
export function trackPurchaseStarted(
  paywall: Paywall,
  product: string,
  plan: Plan,
): (outcome: PurchaseOutcome) => void {
  const elapsedMs = startStopwatch();
  // Both events spread this one object, so the end repeats the paywall id, product and price of
  // the start and differs only in outcome and duration.
  const purchase = {
    ...paywall,
    store: AnalyticsStore.STRIPE,
    product,
    plan: plan.id,
    kind: PurchaseKind.PLAN,
    priceMicros: plan.priceMicros,
    currency: "USD",
    period: product.endsWith("_yearly") ? BillingPeriod.YEAR : BillingPeriod.MONTH,
    trial: plan.introDays > 0,
  };
  trackEvent({ case: "purchaseStarted", value: purchase });
  return (outcome) =>
    trackEvent({ case: "purchaseEnded", value: { ...purchase, outcome, durationMs: elapsedMs() } });
}

function startQueue(): AnalyticsQueue {
  const storage = storageWithFallback();
  const started = new AnalyticsQueue({
    storage,
    now: Date.now,
    isVisible: () => document.visibilityState === "visible",
    // Runs once for each attempt, so sentAt is the time of sending, while each event carries its
    // own time.
    send: (events) =>
      analyticsClient.track({
        installId: installId(storage),
        sentAt: timestampNow(),
        locale: navigator.language,
        timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
        events: [...events],
      }),
  });
  // A page that is hidden or left may get no later chance to send. The two events can come
  // together; the second flush then returns while the first is still sending.
  window.addEventListener("pagehide", () => void started.flush());
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") void started.flush();
    else started.returned();
  });
  return started;
}

function installId(storage: AnalyticsStorage): string {
  // The id is made on first use and then reused. If local storage refuses it, it lasts only as
  // long as the page's memory.
  const stored = storage.get(localKeys.analyticsInstall);
  if (stored) return stored;
  const id = crypto.randomUUID();
  storage.set(localKeys.analyticsInstall, id);
  return id;
}

/** Local storage, with a table in memory for what it refuses. */
function storageWithFallback(): AnalyticsStorage {
  const memory = new Map<string, string>();
  return {
    // Memory is asked first: after a refused write, local storage may still hold an older value
    // for the same key.
    get: (key) => memory.get(key) ?? readStored("local", key),
    set: (key, value) => {
      // A write that succeeds must drop the copy in memory, or that older copy would keep hiding
      // the new value.
      if (writeStored("local", key, value)) memory.delete(key);
      else memory.set(key, value);
    },
    remove: (key) => {
      memory.delete(key);
      writeStored("local", key, undefined);
    },
    keys: (prefix) => [...memory.keys(), ...storedKeys("local")].filter((key) => key.startsWith(prefix)),
  };
}
