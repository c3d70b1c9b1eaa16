import { create, fromJson } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { ModelUsageSchema, UsageKind } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import {
  formatComputeTime,
  usageHint,
  usageKindOf,
  usagePeriodRange,
  usageTitle,
  usageValue,
} from "./usage-rows.ts";

test.each([
  [59n, "59 sec"],
  [60n, "1 min"],
  [3599n, "59 min"],
  [3600n, "1 h 0 min"],
  [5430n, "1 h 30 min"],
])("%d seconds read %s", (seconds, text) => {
  expect(formatComputeTime(seconds)).toBe(text);
});

const ownKey = { provider: "Acme AI", costNanousd: 1_234_567_890n };

test.each([
  [{ model: "fal-ai/lyria3", chargedMicros: 87_000n }, "Lyria 3", "", "87"],
  [{ model: "acme/voice-2", pendingCalls: 1 }, "voice-2", "", "Pending"],
  [{ model: "gpu/large", computeSeconds: 90n, chargedMicros: 400n }, "gpu/large", "1 min running", "0"],
  [{ model: "m", name: "Deep thinking" }, "Deep thinking", "", "Free"],
  [
    { model: "m", name: "Deep thinking", billedByProvider: { ...ownKey, estimated: true } },
    "Deep thinking",
    "Billed by Acme AI, est. $1.23",
    "No credits",
  ],
  [
    {
      model: "m",
      name: "Deep thinking",
      fallbackCalls: 2,
      billedByProvider: { ...ownKey, unreportedCalls: 1 },
    },
    "Deep thinking",
    "Billed by Acme AI, $1.23 · Some of its cost wasn’t reported · Some went through Zumo after your organization’s key was refused, using your credits",
    "No credits",
  ],
])("%o is a row of its own", (usage, title, hint, value) => {
  const row = create(ModelUsageSchema, usage);
  expect([usageTitle(row), usageHint(row), usageValue(row)]).toEqual([title, hint, value]);
});

test("what ran on a computer counts as compute, whatever kind it lacks", () => {
  expect(usageKindOf(create(ModelUsageSchema, { computeSeconds: 1n }))).toBe(UsageKind.COMPUTE);
  expect(usageKindOf(create(ModelUsageSchema, {}))).toBe(UsageKind.THINKING);
  // A kind that only a newer service knows.
  expect(usageKindOf(fromJson(ModelUsageSchema, { kind: 99 }))).toBe(UsageKind.THINKING);
});

test("a month begins with its first day everywhere at once", () => {
  const now = Date.UTC(2030, 2, 1, 0, 30);
  expect(usagePeriodRange("month", now).start).toBe(Date.UTC(2030, 2, 1));
  expect(usagePeriodRange("30d", now).start).toBe(Date.UTC(2030, 0, 30, 0, 30));
});
