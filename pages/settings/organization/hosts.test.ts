import { expect, test } from "vitest";
import { addedHostInput, hostRows, reconcileHosts } from "./hosts.ts";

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

test("what the person just did shows until the fetched list tells it", () => {
  const local = {
    adding: [
      { id: "adding:b", host: "b.example", isDone: true },
      { id: "adding:a", host: "a.example", isDone: true },
    ],
    removing: [{ id: "gone", isDone: true }],
  };
  expect(hostRows(local, []).map(({ host, hint }) => [host, hint])).toEqual([
    ["b.example", "Across the organization"],
    ["a.example", "Across the organization"],
  ]);
  // The Space's own grant of the same host isn't the one that was added.
  const next = reconcileHosts(local, [grant, inSpace]);
  expect(next).toEqual({ adding: [local.adding[0]], removing: [] });
  expect(hostRows(next, [grant, inSpace]).map(({ host, hint }) => [host, hint])).toEqual([
    ["b.example", "Across the organization"],
    ["a.example", "Across the organization, allowed by Ada"],
    ["b.example", "In Launch, allowed by Ada"],
  ]);
});

test("a host goes as soon as it is removed, and stays away from a list fetched before", () => {
  const removing = { adding: [], removing: [{ id: "1", isDone: false }] };
  expect(hostRows(reconcileHosts(removing, [grant]), [grant])).toEqual([]);
  const done = { adding: [], removing: [{ id: "1", isDone: true }] };
  expect(hostRows(reconcileHosts(done, [grant]), [grant])).toEqual([]);
});
