/*
 * Feeds made-up events to `report` and compares what comes out. One event carries the same secret
 * in nearly every place a client could fill, others try single rules for messages, loaded images,
 * code paths and binary names. The expected values double as the list of what may leave the
 * machine, so a new member in a report has to be added here, too.
 */
import { expect, test } from "vitest";
import { binaryName, codePath } from "./binaries.ts";
import type { OwnFacts } from "./engine-messages.ts";
import { report } from "./report.ts";

const own: OwnFacts = {
  release: "zumo-desktop@1.0.0+401",
  environment: "production",
  os: { name: "macOS", version: "26.1" },
  device: { arch: "arm64", family: "Desktop" },
  app: { app_version: "1.0.0" },
};

/**
 * One recognisable text for everything personal, so that a single search over the whole result
 * finds any leak.
 */
const secret = "ada@example.com";

test("a report keeps where the app's code failed and nothing of the person's", () => {
  const sent = report(
    {
      event_id: "0123456789abcdef0123456789abcdef",
      timestamp: 1_800_000_000.5,
      platform: "node",
      level: "error",
      release: `zumo-desktop@1.0.0-${secret}`,
      environment: secret,
      server_name: secret,
      user: { email: secret },
      request: { url: secret },
      breadcrumbs: [{ message: secret }],
      extra: { secret },
      sdk: { name: secret, version: "7.20.2", packages: [secret] },
      message: secret,
      exception: {
        values: [
          {
            type: `Error ${secret}`,
            value: secret,
            mechanism: { type: "onuncaughtexception", handled: false, data: { secret } },
            stacktrace: {
              frames: [
                { filename: `/Users/${secret}/plan.txt`, module: "plan", function: secret, vars: { secret } },
                {
                  filename: "/Applications/Zumo.app/Contents/Resources/app.asar/dist/main/index.js",
                  function: "openWindow",
                  lineno: 3,
                  context_line: secret,
                },
              ],
            },
          },
        ],
      },
      contexts: {
        os: { name: secret },
        device: { name: secret },
        runtime: { name: "Electron", version: "45.8.2", secret },
        [secret]: {},
      },
      tags: { "event.process": "browser", "exit.reason": secret, [secret]: secret },
    },
    own,
  );
  // Searches keys as well as values, since the event also uses the secret as the name of a tag and
  // of a context.
  expect(JSON.stringify(sent)).not.toContain(secret);
  // The release falls back to `own.release` because a suffix after a dash doesn't fit its pattern.
  // The first frame keeps nothing but the file's extension: its function has characters that no
  // code name has, and its module `plan` would repeat the name of the hidden file.
  expect(sent).toEqual({
    event_id: "0123456789abcdef0123456789abcdef",
    timestamp: 1_800_000_000.5,
    platform: "node",
    level: "error",
    release: own.release,
    environment: "production",
    sdk: { name: "sentry.javascript.electron", version: "7.20.2" },
    exception: {
      values: [
        {
          type: "Error",
          value: "",
          mechanism: { type: "onuncaughtexception", handled: false },
          stacktrace: {
            frames: [
              { filename: "[path].txt" },
              { function: "openWindow", filename: "app:///dist/main/index.js", lineno: 3 },
            ],
          },
        },
      ],
    },
    contexts: {
      os: own.os,
      device: own.device,
      app: own.app,
      runtime: { name: "Electron", version: "45.8.2" },
    },
    tags: { "event.process": "browser" },
  });
});

// The sentence passes only as a whole and with both quoted words on their lists: 'Ada' is no kind
// of process, and a path after the last quote breaks the match.
test.each([
  ["'GPU' process exited with 'crashed'", "'GPU' process exited with 'crashed'"],
  ["'Ada' process exited with 'crashed'", "redacted"],
  ["'GPU' process exited with 'crashed' at /Users/ada", "redacted"],
  [undefined, "redacted"],
])("the message %s is sent as %s", (message, sent) => {
  expect(report({ message }, own)).toMatchObject({ message: sent, tags: {} });
});

// The source map is dropped from a native report, which leaves two images. The first one still
// matters without its name, as its address and debug id are kept.
test("a native report keeps the loaded images' addresses, and names only the system's and the app's", () => {
  const base = { type: "macho", image_addr: "0x1000", debug_id: "f".repeat(32) };
  const images = [
    { ...base, code_file: "/Users/ada/lib/secret.dylib" },
    { ...base, code_file: "/usr/lib/system/libsystem_c.dylib" },
    { type: "sourcemap", code_file: "app:///dist/main/index.js" },
  ];
  expect(report({ platform: "native", message: secret, debug_meta: { images } }, own)).toMatchObject({
    debug_meta: { images: [base, { ...base, code_file: "libsystem_c.dylib" }] },
  });
  // Native events lose the message altogether, where others would get "redacted".
  expect(report({ platform: "native", message: secret }, own)).not.toHaveProperty("message");
});

// Addresses of the app's own pages and of Node's modules stay whole; any other path shrinks to a
// placeholder with its extension, and what isn't text gives nothing.
test.each([
  ["app://zumo/assets/index-1a.js", "app://zumo/assets/index-1a.js"],
  ["node:internal/process/task_queues", "node:internal/process/task_queues"],
  ["app://frame/secret.js", "[path].js"],
  ["/Users/ada/notes", "[path]"],
  [7, undefined],
])("the code path of %s is %s", (path, kept) => expect(codePath(path)).toBe(kept));

// The first path begins like a system folder but climbs out of it with `..`, so it must not count
// as one.
test.each([
  ["/System/Library/../../Users/ada/plan", undefined],
  ["/Users/ada/Zumo.app/Contents/MacOS/zmd", "zmd"],
  ["/System/Library/Frameworks/AppKit.framework/AppKit", "AppKit"],
])("the binary name of %s is %s", (path, kept) => expect(binaryName(path)).toBe(kept));
