/*
 * Pins the exact texts and the sorting of input in `key-facts.ts`, using one provider with a
 * secret field, a plain one and one with a default.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import {
  ModelProviderSchema,
  ProviderKeySchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { keyFacts, keyFailure, providerInput } from "./key-facts.ts";

/**
 * Noon UTC is still January 31 in local time for offsets from -12 to just under +12 hours.
 */
const at = timestampFromMs(Date.UTC(2030, 0, 31, 12));
/**
 * The order matters: facts follow the fields, so `project` comes before `region` and gives "films
 * · Asia", although the key lists the region first.
 */
const provider = create(ModelProviderSchema, {
  fields: [
    { name: "account", secret: true },
    { name: "project" },
    { name: "region", defaultValue: "Europe" },
  ],
});

test.each([
  [
    "a key",
    { last4: "7788", addedBy: "Maya", createdAt: at },
    "Key ending in 7788 · Added by Maya on Jan 31, 2030",
  ],
  [
    "an account",
    { settings: { region: "Asia", account: "hidden" }, createdAt: at },
    "Asia · Added on Jan 31, 2030",
  ],
  ["a new account", { settings: { region: "Asia", project: "films" } }, "films · Asia"],
])("what is told of %s", (_, key, facts) => {
  expect(keyFacts(provider, create(ProviderKeySchema, key))).toBe(facts);
});

// Without `failedAt` the text is empty. The payment row isn't for an admin, so it ends without
// advice.
test.each([
  ["works", {}, true, ""],
  [
    "isn’t paid for",
    { failedAt: at, failure: "payment" },
    false,
    "Acme refused this key for lack of credit on Jan 31, 2030.",
  ],
  ["was revoked", { failedAt: at }, true, "Acme rejected this key on Jan 31, 2030. Replace it."],
])("a key that %s", (_, key, isAdmin, text) => {
  expect(keyFailure("Acme", create(ProviderKeySchema, key), isAdmin)).toBe(text);
});

// " {} \n" is trimmed to "{}", and the region, never typed, becomes "Europe".
test("secrets stay apart from settings, and defaults stand for what wasn't typed", () => {
  expect(providerInput(provider, { account: " {} \n", project: "films" })).toEqual({
    secrets: { account: "{}" },
    settings: { project: "films", region: "Europe" },
  });
});
