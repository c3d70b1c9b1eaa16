import { expect, test } from "vitest";
import { deleteQuestion } from "./delete-question.ts";

const file = { name: "a.png", directory: false };
const folder = { name: "Stills", directory: true };
const other = { name: "Film", directory: true };
const kept = "They stay in Recently deleted for 7 days, where they can be restored.";

test.each([
  [
    [file],
    [],
    "The file will be removed from Finder. It stays in Recently deleted for 7 days, where it can be restored.",
  ],
  [
    [folder],
    [0],
    "Stills will be removed from Finder. It stays in Recently deleted for 7 days, where it can be restored.",
  ],
  [[folder], [1], `Stills will be removed from Finder, with the one item in it. ${kept}`],
  [[folder], undefined, `Stills will be removed from Finder, with everything in it. ${kept}`],
  [[file, file], [], `They will be removed from Finder. ${kept}`],
  [[file, folder], [12], `They will be removed from Finder, with the 12 items in Stills. ${kept}`],
  [[folder, other], [1, 1], `They will be removed from Finder, with the 2 items in their folders. ${kept}`],
  [
    [file, other],
    [10_000],
    "Film holds too many items to delete at once. Delete some of the folders in it first.",
  ],
])("%j with %j inside", (items, counts, description) => {
  expect(deleteQuestion(items, counts).description).toBe(description);
});
