import { mkdtemp, readFile, rm, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { forwardCrashLogs } from "./crash-logs.ts";

const bundle = "/Applications/Zumo.app";
const own = {
  release: "zumo-desktop@1.0.0+401",
  environment: "production",
  os: { name: "macOS", version: "26.1" },
  device: { arch: "arm64", family: "Desktop" },
  app: { app_version: "1.0.0" },
};
const projects = { zmd: "https://key@crashes.example/7", ZumoHost: "https://key@crashes.example/8" };
const now = Date.parse("2027-01-10T12:00:00Z");

let dir: string;
let sent: { readonly url: string; readonly lines: readonly string[] }[];
let status: number;

beforeEach(async () => {
  dir = await mkdtemp(join(tmpdir(), "crash-logs-"));
  sent = [];
  status = 200;
});
afterEach(() => rm(dir, { recursive: true }));

const post = (url: string, { body }: { readonly body: string }) => {
  sent.push({ url, lines: body.split("\n") });
  return Promise.resolve({ status });
};

const pass = () =>
  forwardCrashLogs({ dir, bundle, projects, own }, dir, () => Promise.resolve(), {
    post,
    now: () => now,
  });

const recorded = async () =>
  (JSON.parse(await readFile(join(dir, "crash-logs.json"), "utf8")) as { read: string[] }).read.toSorted();

async function write(name: string, text: string, ageMs = 600_000) {
  await writeFile(join(dir, name), text);
  await utimes(join(dir, name), (now - ageMs) / 1000, (now - ageMs) / 1000);
}

const crash = (body: object = {}, header: object = {}) =>
  `${JSON.stringify({ bug_type: "309", name: "zmd", incident_id: "0123ABCD-0123-0123-0123-0123456789AB", app_version: "1.0.0", build_version: "401", ...header })}\n${JSON.stringify(
    {
      procName: "zmd",
      procPath: `${bundle}/Contents/MacOS/zmd`,
      captureTime: "2027-01-10 13:00:00.2500 +0100",
      exception: { type: "EXC_BAD_ACCESS", signal: "SIGSEGV", codes: "ada" },
      threads: [
        { frames: [] },
        {
          triggered: true,
          frames: [
            { imageIndex: 0, imageOffset: 16, symbol: "crash" },
            { imageIndex: 0, symbol: "nowhere" },
            { imageIndex: 1, imageOffset: 4, symbol: "ada's plan" },
          ],
        },
      ],
      usedImages: [
        {
          base: 0x1_0000_0000,
          size: 4096,
          uuid: "a".repeat(36),
          path: `${bundle}/Contents/MacOS/zmd`,
          arch: "arm64",
        },
        { base: 0x7fff_0000_0000, size: 64, uuid: "b".repeat(36), path: "/Users/ada/lib.dylib" },
        { size: 1 },
      ],
      ...body,
    },
  )}`;

test("a daemon's crash is sent once, with its stack and nothing of the person's", async () => {
  await write("zmd-2027-01-10.ips", crash());
  await pass();
  await pass();
  expect(sent).toHaveLength(1);
  expect(sent[0]!.url).toBe("https://crashes.example/api/7/envelope/?sentry_key=key&sentry_version=7");
  expect(JSON.parse(sent[0]!.lines[0]!)).toEqual({
    event_id: "0123abcd0123012301230123456789ab",
    sent_at: "2027-01-10T12:00:00.000Z",
  });
  expect(sent[0]!.lines[2]).not.toContain("ada");
  expect(JSON.parse(sent[0]!.lines[2]!)).toMatchObject({
    timestamp: now / 1000 + 0.25,
    release: "zumo-desktop@1.0.0+401",
    tags: { process: "zmd", "process.version": "1.0.0" },
    exception: {
      values: [
        {
          type: "EXC_BAD_ACCESS",
          stacktrace: {
            frames: [
              { instruction_addr: "0x7fff00000004" },
              { instruction_addr: "0x100000010", function: "crash" },
            ],
          },
        },
      ],
    },
    debug_meta: { images: [{ code_file: "zmd" }, { image_addr: "0x7fff00000000" }] },
  });
});

test.each([
  ["of another copy of the app", crash({ procPath: "/Users/ada/Zumo.app/Contents/MacOS/zmd" }), 0],
  [
    "reached through another folder",
    crash({ procPath: `${bundle}/Contents/Helpers/ZumoHost.app/../../../../x` }),
    0,
  ],
  ["that is no crash", crash({}, { bug_type: "288" }), 0],
  ["without a project", crash({ procName: "ZumoFileSystem" }), 0],
  ["older than 30 days", crash(), 31 * 86_400_000],
  ["unreadable for two days", "half", 2 * 86_400_000],
])("a report %s is put aside unsent", async (_, text, ageMs) => {
  await write("zmd.1.ips", text, ageMs);
  await pass();
  expect(sent).toEqual([]);
  expect(await recorded()).toEqual(["zmd.1.ips"]);
});

test("a report still being written, or that the service can't take now, waits for the next start", async () => {
  await write("zmd-half.ips", "half");
  await write("zmd-whole.ips", crash());
  status = 503;
  await pass();
  expect(await recorded()).toEqual([]);
  status = 400;
  await pass();
  expect(await recorded()).toEqual(["zmd-whole.ips"]);
});

test("a pass sends at most 20 crashes and forgets reports that are gone", async () => {
  for (let index = 0; index < 25; index += 1) await write(`zmd-${index}.ips`, crash());
  await pass();
  expect(sent).toHaveLength(20);
  const [first] = await recorded();
  await rm(join(dir, first!));
  await pass();
  expect(sent).toHaveLength(25);
  expect(await recorded()).toHaveLength(24);
});
