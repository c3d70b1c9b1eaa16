import { create } from "@bufbuild/protobuf";
import { expect, test, vi } from "vitest";
import { type UploadPart, UploadPartSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { PartOutcome } from "./put-part.ts";
import { sendUploadParts } from "./upload-parts.ts";

/** Sends parts to a store that answers as told, one turn after they came. */
async function upload(
  count: number,
  answer: (part: UploadPart, attempt: number) => PartOutcome,
  lifeMs = 3_600_000,
) {
  const tuning = { senders: 4 };
  const attempts = new Map<number, number>();
  const prepared: number[][] = [];
  let now = 1_000_000;
  let underWay = 0;
  const peaks: number[] = [];
  const failure = await sendUploadParts({
    indexes: Array.from({ length: count }, (_, index) => index),
    tuning,
    prepare: async (indexes) => {
      prepared.push([...indexes]);
      return indexes.map((index) =>
        create(UploadPartSchema, { index, expiresAtNs: BigInt(now + lifeMs) * 1_000_000n }),
      );
    },
    send: async (part) => {
      underWay += 1;
      peaks.push(underWay);
      const attempt = (attempts.get(part.index) ?? 0) + 1;
      attempts.set(part.index, attempt);
      await new Promise((resolve) => setTimeout(resolve, 1));
      underWay -= 1;
      now += 10_000;
      return answer(part, attempt);
    },
    session: new AbortController(),
    onStored: vi.fn<() => void>(),
    now: () => now,
  }).then(
    () => "",
    (error: Error) => error.message,
  );
  return { failure, senders: tuning.senders, prepared, peak: Math.max(...peaks), last: peaks.at(-1) };
}

const failed = "The file transfer failed.";

test.each<[string, (part: UploadPart, attempt: number) => PartOutcome, object]>([
  ["takes everything", () => "stored", { failure: "", senders: 4, peak: 4 }],
  [
    "is slow once",
    ({ index }, attempt) => (index === 3 && attempt === 1 ? "slow" : "stored"),
    { failure: "", senders: 2 },
  ],
  ["stays slow", () => "slow", { failure: failed, senders: 1 }],
  [
    "wants a new address",
    ({ index }, attempt) => (index === 1 && attempt === 1 ? "refused" : "stored"),
    { failure: "", senders: 4 },
  ],
  ["takes no address", ({ index }) => (index === 1 ? "refused" : "stored"), { failure: failed }],
])("parts for a store that %s", async (_, answer, expected) => {
  expect(await upload(9, answer)).toMatchObject(expected);
});

test("addresses that are about to expire are renewed, once a minute", async () => {
  // Every part takes ten seconds of this test's clock.
  const { failure, prepared } = await upload(12, () => "stored", 30_000);
  expect(failure).toBe("");
  expect(prepared.length).toBe(3);
});
