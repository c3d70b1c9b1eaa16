import { strToU8, zipSync } from "fflate";
import { expect, test } from "vitest";
import { readPickedSkillFolder, readSkillFile, readSkillFolder } from "./skill-bundle.ts";

const manifest = "# Hello\n";
const zip = (name: string, files: Readonly<Record<string, string>>) =>
  new File(
    [zipSync(Object.fromEntries(Object.entries(files).map(([path, text]) => [path, strToU8(text)])))],
    name,
  );
const numbered = (count: number, folder = "") =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`${folder}${index}.txt`, "x"]));
const placed = (path: string) => ({
  file: new File([manifest], path.slice(path.lastIndexOf("/") + 1)),
  folder: path.slice(0, path.lastIndexOf("/")),
});

test.each([
  [
    "in one folder",
    zip("My Skill.zip", { "my-skill/SKILL.md": manifest, "my-skill/ref/a.txt": "a", "__MACOSX/b": "b" }),
    { name: "my-skill", skillText: manifest, files: [["a.txt", "/ref"]], leftOut: [] },
  ],
  [
    "without a folder",
    zip("Café Tools.skill", { "skill.md": manifest, "tool.PY": "a", ".env": "b", "a/.git/c": "c" }),
    { name: "cafe-tools", skillText: manifest, files: [], leftOut: ["tool.PY"] },
  ],
])("reads an archive %s", async (_, file, bundle) => {
  const { files, ...rest } = await readSkillFile(file);
  expect({ ...rest, files: files.map((one) => [one.file.name, one.folder]) }).toEqual(bundle);
});

test("an archive may hold a SKILL.md and 200 other files", async () => {
  const full = { "a/SKILL.md": manifest, ...numbered(200, "a/") };
  expect((await readSkillFile(zip("a.zip", full))).files).toHaveLength(200);
});

test.each([
  ["too many files", zip("a.zip", { "SKILL.md": manifest, ...numbered(201) }), /^That zip is too big/],
  [
    "a way out of its folder",
    zip("a.zip", { "SKILL.md": manifest, "b/../../c": "c" }),
    /outside its own folder/,
  ],
  [
    "a path of another system",
    zip("a.zip", { "SKILL.md": manifest, "..\\c": "c" }),
    /outside its own folder/,
  ],
  ["the SKILL.md in a folder beside files", zip("a.zip", { "a/SKILL.md": manifest, b: "" }), /^No SKILL.md/],
  ["nothing an archive has", new File(["no"], "a.zip"), /^That couldn’t be read/],
  ["another text", new File([manifest], "notes.md"), /^Drop a SKILL.md/],
  ["no name", new File([manifest], "SKILL.md"), /doesn’t say its name/],
])("refuses %s", async (_, file, text) => {
  await expect(readSkillFile(file)).rejects.toThrow(text);
});

test("a folder gives its name to the skill", async () => {
  await expect(readSkillFolder("!!!", [placed("SKILL.md")])).rejects.toThrow(/name can’t be used/);
  const files = ["Café Tools/Skill.md", "Café Tools/a/b/c.txt"].map((path) =>
    Object.defineProperty(placed(path).file, "webkitRelativePath", { value: path }),
  );
  const picked = await readPickedSkillFolder(files);
  expect(picked).toMatchObject({ name: "cafe-tools", files: [{ folder: "/a/b" }] });
});
