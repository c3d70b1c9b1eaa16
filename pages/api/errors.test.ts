/*
 * Pins which error texts people may read, what they read instead, and what callers learn from an
 * error's code and headers. The texts are checked on their own first, then as part of whole
 * errors, where the code, a header, the cause or the class can overrule a well-put sentence.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { describe, expect, test, vi } from "vitest";
import {
  errorMessage,
  errorMessageOr,
  hasRetryAfter,
  isFinalError,
  isPresentableMessage,
  isTransientError,
  memberLimit,
  resourceExhaustedRetryAfter,
  WordedError,
} from "./errors.ts";

const general = "Something went wrong. Try again.";
const unreachable = "Zumo can’t reach this right now. Try again in a moment.";

// Many rows come in pairs that differ in one trait. One colon passes and a second doesn't; “Page
// 404” passes and “status code: 502” doesn't; “Terror” passes and “TypeError” doesn't. The long
// text has 301 characters, the empty one none.
test.each([
  ["The folder is gone.", true],
  ["I can’t open it.", true],
  ["Couldn’t save: the disk is full.", true],
  ["Note: the disk is full.", true],
  ["a".repeat(0), false],
  [`A${"a".repeat(300)}`, false],
  ["permission denied", false],
  ["d’accord: no", false],
  ["NOT_FOUND", false],
  ["NOTE: the disk is full.", false],
  ["Couldn’t save: open the file: the disk is full.", false],
  ["Got status code: 502 from the store.", false],
  ["Page 404 is missing.", true],
  ["Reading failed with EACCES.", false],
  ["The value is undefined.", false],
  ["Failed at store.go:12.", false],
  ["A TypeError happened.", false],
  ["Terror in the night.", true],
  ['Got {"a":1}', false],
  ["Dial TCP failed.", false],
  ["The codex 500 is full.", true],
])("may people read “%s”? %s", (text, presentable) => {
  expect(isPresentableMessage(text)).toBe(presentable);
});

describe("what people read", () => {
  // Fit for people by itself, so where a row with it expects other words, the code, header, cause
  // or class made the difference.
  const sentence = "Ask an admin to do this.";
  test.each([
    ["the service's own sentence", new ConnectError(sentence, Code.PermissionDenied), sentence],
    ["an internal fault, however well put", new ConnectError(sentence, Code.Internal), general],
    ["a message for programmers", new ConnectError("bad gateway", Code.Unavailable), unreachable],
    ["a network phrase under any code", new ConnectError("Connection refused.", Code.NotFound), unreachable],
    [
      "maintenance before all else",
      new ConnectError(sentence, Code.Unavailable, { "x-zumo-error-code": "maintenance" }),
      "Zumo is down for maintenance. Try again once it’s back.",
    ],
    [
      "no connection",
      new ConnectError(sentence, Code.Unavailable, undefined, undefined, new TypeError("fetch")),
      "Can’t reach Zumo. Check your connection.",
    ],
    ["a bug", new Error(sentence), general],
    [
      "the app's own words, however a file in them is called",
      new WordedError("plan\u202E {v2}.txt is a folder now."),
      "plan {v2}.txt is a folder now.",
    ],
  ])("%s", (_, error, message) => {
    // Keeps whatever is logged on the way out of the test's output.
    const logged = vi.spyOn(console, "error").mockImplementation(() => undefined);
    expect(errorMessage(error)).toBe(message);
    logged.mockRestore();
  });

  // Unlike errorMessage, this one lets a plain Error speak if its text is presentable. The same
  // sentence in a RangeError gives way to the fallback, as the runtime throws such subtypes
  // itself.
  test("an error that the app's own code wrote for people, but no subtype's", () => {
    expect(errorMessageOr(new Error("Choose a smaller file."), "Not saved.")).toBe("Choose a smaller file.");
    expect(errorMessageOr(new RangeError("Choose a smaller file."), "Not saved.")).toBe("Not saved.");
    expect(errorMessageOr(new Error("x is not a function"), "Not saved.")).toBe("Not saved.");
  });
});

// The two kinds aren't opposites: a canceled call is neither transient nor final.
test("tells failures that pass from failures that stay", () => {
  expect(kindsOf(Code.Aborted)).toEqual([true, false]);
  expect(kindsOf(Code.NotFound)).toEqual([false, true]);
  expect(kindsOf(Code.Canceled)).toEqual([false, false]);
  expect(kindsOf(Code.FailedPrecondition, { "x-zumo-error-code": "too_large_to_read" })).toEqual([
    false,
    true,
  ]);
});

test("reads the waits and limits that errors carry", () => {
  // Fractions of a second are kept, and a wait that isn't a number counts as none.
  expect(resourceExhaustedRetryAfter(refusal(Code.ResourceExhausted, { "retry-after": "0.5" }))).toBe(0.5);
  expect(
    resourceExhaustedRetryAfter(refusal(Code.ResourceExhausted, { "retry-after": "soon" })),
  ).toBeUndefined();
  expect(hasRetryAfter(refusal(Code.Unavailable, { "retry-after": "3" }))).toBe(true);
  // Waiting doesn't help an app that is too old, so this code outweighs the header.
  const tooOld = { "retry-after": "3", "x-zumo-error-code": "app_update_required" };
  expect(hasRetryAfter(refusal(Code.Unavailable, tooOld))).toBe(false);
  expect(memberLimit(refusal(Code.FailedPrecondition, { "x-zumo-member-limit": "25" }))).toBe(25);
  // 0 stands for no limit told.
  expect(memberLimit(refusal(Code.FailedPrecondition, {}))).toBe(0);
});

/**
 * The message stays empty, so that only the code and headers can decide.
 */
function refusal(code: Code, headers: Readonly<Record<string, string>> = {}): ConnectError {
  return new ConnectError("", code, headers);
}

/**
 * Takes the same arguments as refusal and asks both questions of one error.
 */
function kindsOf(...said: Parameters<typeof refusal>): readonly [transient: boolean, final: boolean] {
  const error = refusal(...said);
  return [isTransientError(error), isFinalError(error)];
}
