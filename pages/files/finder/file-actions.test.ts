import { expect, test } from "vitest";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { type FileAction, questionFor } from "./file-actions.ts";

const manifest = "/Skills/brief/SKILL.md";
const [plan, sketch, uploading] = ["/plan.md", "/sketches/a.png", "/film.mp4"];

const entryAt = (path: string) => ({ ...placeholderFileEntry("", path), pending: path === uploading });

test.each<[string, readonly string[], Partial<Record<FileAction, readonly string[]>>]>([
  ["a file", [plan], { rename: [plan], move: [plan], delete: [plan] }],
  ["several", [plan, sketch], { move: [plan, sketch], delete: [plan, sketch] }],
  [
    "a folder and what lies in it",
    ["/sketches", sketch],
    { move: ["/sketches", sketch], delete: ["/sketches"] },
  ],
  ["the manifest of a skill", [manifest], { delete: [manifest] }],
  ["such a manifest and another file", [manifest, plan], { move: [plan], delete: [manifest, plan] }],
  ["an unfinished upload among others", [plan, uploading], {}],
  ["the app's own files", ["/.zmfs/index"], {}],
  ["nothing", [], {}],
])("what can be done with %s", (_case, paths, expected) => {
  const pathsOf = (action: FileAction): readonly string[] | undefined => {
    const question = questionFor(action, paths.map(entryAt));
    if (question?.type === "rename") return [question.file.path];
    if (question?.type === "delete") return question.files.map(({ path }) => path);
    return question?.type === "move" ? question.paths : undefined;
  };
  expect({ rename: pathsOf("rename"), move: pathsOf("move"), delete: pathsOf("delete") }).toEqual(expected);
});

test("in a menu, the file that was pressed decides for an unfinished upload beside it", () => {
  const files = [plan, uploading].map(entryAt);
  expect(questionFor("delete", files, files[0])).toEqual({ type: "delete", files });
  expect(questionFor("delete", files, files[1])).toBeUndefined();
});
