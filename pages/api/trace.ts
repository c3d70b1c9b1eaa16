import { apiUrl } from "~/pages/platform/media.ts";

interface Span {
  /** 32 hexadecimal digits. */
  readonly traceId: string;
  /** 16 hexadecimal digits. */
  readonly spanId: string;
  readonly parentSpanId?: string;
  readonly name: string;
  /** The OpenTelemetry kind; 1 is internal. */
  readonly kind: number;
  /** Milliseconds since the epoch, with fractions. */
  readonly start: number;
  readonly end: number;
  readonly attributes: Readonly<Record<string, number | string>>;
  readonly error?: string;
}

const batchSize = 32;
const batchDelayMs = 5000;
const internalKind = 1;
const errorStatus = 2;

let queue: Span[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;

/** Sends the span with the next batch. */
function recordSpan(span: Span): void {
  queue.push(span);
  if (queue.length >= batchSize) flushSpans();
  else timer ??= setTimeout(flushSpans, batchDelayMs);
}

/** Sends what is waiting. A batch that fails is lost: measurements never get in anybody's way. */
function flushSpans(): void {
  clearTimeout(timer);
  timer = undefined;
  const spans = queue;
  queue = [];
  if (spans.length > 0) postSpans(spans).catch(() => undefined);
}

/** Also a page without a service is only a failed batch. */
async function postSpans(spans: readonly Span[]): Promise<void> {
  await fetch(apiUrl("/telemetry/traces"), {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: encodeSpans(spans),
    keepalive: true,
  });
}

/** One batch as OTLP over JSON. */
export function encodeSpans(spans: readonly Span[]): string {
  return JSON.stringify({ resourceSpans: [{ scopeSpans: [{ spans: spans.map(encodeSpan) }] }] });
}

/** Measures how long this document took to load. */
function traceDocumentLoad(): void {
  const [timing] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  if (!timing) return;
  const end = timing.loadEventEnd || timing.domContentLoadedEventEnd;
  measured("documentLoad", timing.startTime, end, { "url.path": location.pathname });
}

/** Records work of this page by its high-resolution times. */
export function measured(
  name: string,
  start: number,
  end: number,
  attributes: Span["attributes"] = {},
): void {
  const origin = Date.now() - performance.now();
  const ids = { traceId: randomId(16), spanId: randomId(8) };
  recordSpan({ ...ids, name, kind: internalKind, start: origin + start, end: origin + end, attributes });
}

function encodeSpan({ start, end, attributes, error, ...span }: Span) {
  return {
    ...span,
    startTimeUnixNano: nanoseconds(start),
    endTimeUnixNano: nanoseconds(end),
    attributes: Object.entries(attributes).map(([key, value]) => ({
      key,
      value: typeof value === "number" ? { intValue: String(Math.round(value)) } : { stringValue: value },
    })),
    status: error === undefined ? {} : { code: errorStatus, message: error },
  };
}

/** Whole microseconds, as the clock gives no more; nanoseconds of today exceed a safe number. */
function nanoseconds(ms: number): string {
  return String(BigInt(Math.round(ms * 1000)) * 1000n);
}

function randomId(bytes: number): string {
  return [...crypto.getRandomValues(new Uint8Array(bytes))]
    .map((byte) => byte.toString(16).padStart(2, "0"))
    .join("");
}

if (typeof window !== "undefined") {
  window.addEventListener("pagehide", flushSpans);
  // The load event's own end is known only after it.
  const traceSoon = (): void => void setTimeout(traceDocumentLoad);
  if (document.readyState === "complete") traceSoon();
  else window.addEventListener("load", traceSoon, { once: true });
}
