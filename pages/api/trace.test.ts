import { expect, test } from "vitest";
import { encodeSpans } from "./trace.ts";

test("spans travel as OpenTelemetry's JSON", () => {
  const span = { traceId: "t", spanId: "s", name: "load", kind: 1, start: 1.5, end: 1_790_000_000_000.25 };
  const encoded = encodeSpans([
    { ...span, attributes: { count: 2.6, "url.path": "/" } },
    { ...span, parentSpanId: "p", attributes: {}, error: "lost" },
  ]);
  const times = { startTimeUnixNano: "1500000", endTimeUnixNano: "1790000000000250000" };
  const common = { traceId: "t", spanId: "s", name: "load", kind: 1, ...times };
  expect(JSON.parse(encoded)).toEqual({
    resourceSpans: [
      {
        scopeSpans: [
          {
            spans: [
              {
                ...common,
                attributes: [
                  { key: "count", value: { intValue: "3" } },
                  { key: "url.path", value: { stringValue: "/" } },
                ],
                status: {},
              },
              { ...common, parentSpanId: "p", attributes: [], status: { code: 2, message: "lost" } },
            ],
          },
        ],
      },
    ],
  });
});
