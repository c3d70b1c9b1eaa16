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
    zip("My Skill.zip", { "my-skill/SKILL.md": manifest, "my-skill/a/b/a.txt": "a", "__MACOSX/b": "b" }),
    {
      name: "my-skill",
      skillText: manifest,
      files: [["a.txt", "/a/b"]],
      folders: ["/a", "/a/b"],
      leftOut: [],
    },
  ],
  [
    "without a folder",
    zip("Café Tools.skill", { "skill.md": manifest, "tool.PY": "a", ".env": "b", "a/.git/c": "c" }),
    { name: "cafe-tools", skillText: manifest, files: [], folders: [], leftOut: ["tool.PY"] },
  ],
])("reads an archive %s", async (_, file, bundle) => {
  const { files, ...rest } = await readSkillFile(file);
  expect({ ...rest, files: files.map((one) => [one.file.name, one.folder]) }).toEqual(bundle);
});

test("an archive may hold a SKILL.md and 200 other files", async () => {
  const full = { "a/SKILL.md": manifest, ...numbered(200, "a/") };
  expect((await readSkillFile(zip("a.zip", full))).files).toHaveLength(200);
});

test("of paths that are equal but for their case, the first one counts", async () => {
  const zipped = new Uint8Array(
    await zip("a.zip", {
      "SKILL.md": manifest,
      "a/Note.txt": "first",
      "a/note.txt": "second",
      "a/twin.txt": "x",
    }).arrayBuffer(),
  );
  // The last file gets the name of the first, as no writer gives one path twice.
  const twice = Buffer.from(
    Buffer.from(zipped).toString("latin1").replaceAll("a/twin.txt", "a/Note.txt"),
    "latin1",
  );
  const { files } = await readSkillFile(new File([twice], "a.zip"));
  expect(await Promise.all(files.map(async ({ file }) => [file.name, await file.text()]))).toEqual([
    ["Note.txt", "first"],
  ]);
});

test.each([
  ["changed bytes", 0, (bytes: Buffer) => bytes.write("Jello", bytes.indexOf("Hello"))],
  [
    "a file that is longer than it says",
    9,
    (bytes: Buffer) => bytes.writeUInt32LE(3, bytes.indexOf("PK\u0001\u0002") + 24),
  ],
] as const)("refuses an archive with %s", async (_, level, damage) => {
  const bytes = Buffer.from(zipSync({ "SKILL.md": strToU8(manifest) }, { level }));
  damage(bytes);
  await expect(readSkillFile(new File([bytes], "a.zip"))).rejects.toThrow("That couldn’t be read.");
});

test("forty files that hold more than they promise take less time than one that is honest", async () => {
  const repeats = 100_000;
  const packed = packedZeros(repeats);
  const promising = (size: number, count: number) => {
    const files = Array.from({ length: count }, (_, index) => [`${index}.txt`, packed] as const);
    const archive = Buffer.from(zipSync(Object.fromEntries(files), { level: 0 }));
    for (
      let at = archive.indexOf("PK\u0001\u0002");
      at >= 0;
      at = archive.indexOf("PK\u0001\u0002", at + 1)
    ) {
      archive.writeUInt16LE(8, at + 10);
      archive.writeUInt32LE(size, at + 24);
    }
    return new File([archive], "a.zip");
  };
  const msFor = async (file: File) => {
    const start = performance.now();
    await expect(readSkillFile(file)).rejects.toThrow("That couldn’t be read.");
    return performance.now() - start;
  };
  const honestMs = await msFor(promising(1 + 258 * repeats, 1));
  expect(await msFor(promising(10, 40))).toBeLessThan(honestMs);
});

/** A zero that is repeated 258 times, again and again, as one block that nobody can leave half-way. */
function packedZeros(repeats: number): Uint8Array {
  const bits = `11000110000${"1100010100000".repeat(repeats)}0000000`;
  return Uint8Array.from({ length: Math.ceil(bits.length / 8) }, (_, index) =>
    Number.parseInt(
      bits
        .slice(index * 8, index * 8 + 8)
        .split("")
        .toReversed()
        .join(""),
      2,
    ),
  );
}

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
  [
    "more folders than anybody would wait for",
    zip("a.zip", { "SKILL.md": manifest, ...numbered(20, "a/b/c/"), [`${"x/".repeat(30_000)}y`]: "" }),
    /^That folder is too big/,
  ],
  ["the SKILL.md in a folder beside files", zip("a.zip", { "a/SKILL.md": manifest, b: "" }), /^No SKILL.md/],
  ["nothing an archive has", new File(["no"], "a.zip"), /^That couldn’t be read/],
  ["another text", new File([manifest], "notes.md"), /^Drop a SKILL.md/],
  ["no name", new File([manifest], "SKILL.md"), /doesn’t say its name/],
  [
    "a SKILL.md of any size",
    Object.defineProperty(new File([manifest], "SKILL.md"), "size", { value: 100 * 1024 ** 2 + 1 }),
    /SKILL.md is too big/,
  ],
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
