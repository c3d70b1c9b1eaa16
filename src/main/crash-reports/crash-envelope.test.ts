/*
 * Checks the two gates that crash data passes on its way out. `cleanEnvelope` edits an envelope in
 * place, so its tests look at the very header and items they handed in. `pageEvent` answers
 * whether something a page sent may go on, and a table of texts runs through it. The first two
 * tests differ mainly in whether the event is in the set of rebuilt ones.
 */
import { expect, test } from "vitest";
import { cleanEnvelope } from "./crash-envelope.ts";
import { pageEvent } from "./page-event.ts";

const own = {
  release: "zumo-desktop@1.0.0+401",
  environment: "production",
  os: { name: "macOS", version: "26.1" },
  device: { arch: "arm64", family: "Desktop" },
  app: { app_version: "1.0.0" },
};

test("an envelope keeps events, minidumps and its own release's session, without the person", () => {
  const session = {
    sid: "0".repeat(32),
    did: "ada",
    status: "exited",
    errors: 0,
    started: "2027-01-10T12:00:00.000Z",
    attrs: { release: own.release, environment: "production", ip_address: "10.0.0.1" },
  };
  const sdk = { name: "sentry.javascript.electron", version: "7.20.2" };
  // `integrations` plays what the client adds after the rebuild; only the name and version of
  // `sdk` may come through.
  const event = { message: "redacted", sdk: { ...sdk, integrations: ["Screenshots"] } };
  const header = { event_id: "1", trace: { transaction: "ada's plan" } };
  // The second session differs from the first in its release alone, so that comparison is what
  // drops it.
  const items: [object, unknown][] = [
    [{ type: "event" }, event],
    [{ type: "attachment" }, "dump"],
    [{ type: "session" }, session],
    [{ type: "session" }, { ...session, attrs: { ...session.attrs, release: "zumo-desktop@0.9.0" } }],
    [{ type: "transaction" }, {}],
    [{ type: "client_report" }, {}],
  ];
  // The set holds this very object: rebuilt events are known by identity, not by content.
  cleanEnvelope([header, items], own, new Set<object>([event]));
  expect(header).toEqual({ event_id: "1" });
  expect(items).toEqual([
    [{ type: "event" }, { message: "redacted", sdk }],
    [{ type: "attachment" }, "dump"],
    [
      { type: "session" },
      {
        sid: session.sid,
        status: "exited",
        errors: 0,
        started: session.started,
        attrs: { release: own.release, environment: "production" },
      },
    ],
  ]);
});

// With an empty set the event goes through `report`, and the attachment beside it is dropped.
test("an event that the client made of its own failure is rebuilt at the last moment", () => {
  const event = { exception: { values: [{ type: "Error", value: "ada's plan" }] }, user: "ada" };
  const items: [object, unknown][] = [
    [{ type: "event" }, event],
    [{ type: "attachment" }, "ada's plan"],
  ];
  cleanEnvelope([{}, items], own, new Set());
  expect(items).toMatchObject([
    [{ type: "event" }, { exception: { values: [{ type: "Error", value: "" }] } }],
  ]);
  // `toMatchObject` ignores extra properties, so a surviving `user` would show only here.
  expect(JSON.stringify(items)).not.toContain("ada");
});

const error = { exception: { values: [{ type: "Error" }] } };
/**
 * `rest` follows the payload directly, so it has to bring its own line feed.
 */
const envelope = (event: unknown, type = "event", rest = "") =>
  `{}\n${JSON.stringify({ type })}\n${JSON.stringify(event)}${rest}`;

test.each([
  ["an error", envelope(error), true],
  ["an error and a line feed", envelope(error, "event", "\n"), true],
  ["an error of another process", envelope({ ...error, platform: "native" }), false],
  ["a message", envelope({ message: "ada" }), false],
  ["no exceptions", envelope({ exception: { values: [] } }), false],
  ["a session", envelope(error, "session"), false],
  ["two items", envelope(error, "event", '\n{"type":"event"}\n{}'), false],
  ["bytes", Buffer.from(envelope(error)), false],
  ["half an envelope", '{}\n{"type":"event"}', false],
  ["no JSON", "{}\n{}\nada", false],
])("a page may send %s: %s", (_, sent, allowed) => expect(pageEvent(sent)).toBe(allowed));
