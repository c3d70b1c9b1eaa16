/*
 * Checks the two pure functions behind the added hosts: how pasted text becomes a bare host, and
 * how fetched grants are merged with additions and removals under way.
 */
import { expect, test } from "vitest";
import { addedHostInput, hostRows } from "./hosts.ts";

// The first row needs each step: trimming, dropping the scheme, cutting at the first slash,
// lowercasing, and dropping the last dot. A port stays, and a dot before it goes.
test.each([
  ["  HTTPS://API.Example.com./v1/models?key=1  ", "api.example.com"],
  ["registry.example.com.:8443", "registry.example.com:8443"],
  ["*.Example.com", "*.example.com"],
  ["git+ssh://example.com/a//b", "example.com"],
  ["https://", ""],
  ["   ", ""],
])("%j is the host %j", (typed, host) => {
  expect(addedHostInput(typed)).toBe(host);
});

const grant = { id: "1", host: "a.example", spaceId: "", spaceName: "", grantedByName: "Ada" };
const inSpace = { ...grant, id: "2", host: "b.example", spaceId: "s", spaceName: "Launch" };

test("a host that is being added shows until the list tells it, and one that is being removed doesn’t", () => {
  const shown = (...args: Parameters<typeof hostRows>) =>
    hostRows(...args).map(({ host, hint }) => [host, hint]);
  // "a.example" already has a grant across the organization, so its pending row is left out.
  const adding = ["b.example", "a.example"];
  // The Space's own grant of the same host isn't the one that is added.
  expect(shown([grant, inSpace], adding, new Set())).toEqual([
    ["b.example", "Across the organization, adding…"],
    ["a.example", "Across the organization, allowed by Ada"],
    ["b.example", "In Launch, allowed by Ada"],
  ]);
  expect(shown([grant, inSpace], [], new Set(["1"]))).toEqual([["b.example", "In Launch, allowed by Ada"]]);
});
