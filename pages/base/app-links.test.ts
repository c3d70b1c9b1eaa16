/*
 * Checks the link readers with tables of links and the exact result for each. The place cases show
 * a link losing only its bad parts, while the refusal cases show a file link failing as a whole.
 */
import { expect, test } from "vitest";
import { connectionsFinishLink, parseAppLink } from "./app-links.ts";

const workspace = "0b6f2a4e-8d7c-4c1b-9a55-3f2e1d0c9b8a";
const chat = "1c7a3b5f-9e8d-4d2c-8b66-4a3f2e1d0c9b";
const task = "2d8b4c6a-0f9e-4e3d-9c77-5b4a3f2e1d0c";
const repo = "0123456789abcdef0123456789abcdef";

// Case is ignored, and what follows a known place is dropped. A malformed approval gives way to a
// valid question, but a valid approval wins wherever it stands. The underscore in "my_place" ends
// the settings path at once.
test.each([
  ["zumo://", {}],
  [`zumo://x/${workspace}`, {}],
  [`zumo://w/${workspace}`, { workspace }],
  [`zumo://w/${workspace}/space/nothing`, { workspace }],
  [`zumo://w/${workspace}/space/${chat}`, { workspace, space: chat }],
  [`zumo://w/${workspace}/chat/${chat}/task/${task}`, { workspace, chat, task }],
  [`ZUMO://W/${workspace}/CHAT/${chat}?APPROVAL=${task}`.toUpperCase(), { workspace, chat, approval: task }],
  [`zumo://w/${workspace}/chat/${chat}?approval=1&question=${task}`, { workspace, chat, question: task }],
  [
    `zumo://w/${workspace}/chat/${chat}?question=${chat}&approval=${task}`,
    { workspace, chat, approval: task },
  ],
  [`zumo://w/${workspace}/files`, { workspace, panel: "files" }],
  [
    `zumo://w/${workspace}/settings/organization/people/x`,
    { workspace, settings: ["organization", "people"] },
  ],
  [`zumo://w/${workspace}/settings/my_place/people`, { workspace, settings: [] }],
])("%s names a place", (link, place) => {
  expect(parseAppLink(link)).toEqual({ place });
});

// The repository is lowered while the path keeps its case. "rev=1" isn't a 32-digit id and an
// eleven-digit time is too long, so each is left out without harm to the link.
test.each([
  [`zmfs://${repo}`, { path: "/" }],
  [`zmfs://${repo}/`, { path: "/" }],
  [`zmfs://${repo.toUpperCase()}/Art/a%20b/`, { path: "/Art/a b/" }],
  [`zmfs://${repo}/a.mp4?t=90&node=${repo}&rev=1#x`, { path: "/a.mp4", node: repo, t: 90 }],
  [`zmfs://${repo}/a.mp4?t=12345678901`, { path: "/a.mp4" }],
])("%s names a file", (link, file) => {
  expect(parseAppLink(link)).toEqual({ file: { repo, ...file } });
});

// In turn: a short repository id, an empty name, a parent folder, an encoded slash, a broken
// escape and a foreign scheme. The last is too long: 2048 times "é" is 4096 bytes in UTF-8, and
// the text before it goes over the limit.
test.each([
  "zmfs://short/a",
  `zmfs://${repo}/a//b`,
  `zmfs://${repo}/../b`,
  `zmfs://${repo}/a%2Fb`,
  `zmfs://${repo}/%E0%A4%A`,
  "https://zumo.example/w",
  `zumo://w/${workspace}?${"é".repeat(2048)}`,
])("%s is no link of the app", (link) => {
  expect(parseAppLink(link)).toBeUndefined();
});

test("only the app's own scheme finishes a connection", () => {
  const link = "Zumo://Connections/Finish?attempt=a%201&ticket=t";
  expect(connectionsFinishLink(link, "zumo")).toEqual({ attempt: "a 1", ticket: "t" });
  expect(connectionsFinishLink(link, "other")).toBeUndefined();
  expect(connectionsFinishLink(link, undefined)).toBeUndefined();
});
