/*
 * Checks what reaches the person's disk when files, folders and selections are downloaded. The
 * browser's save picker is replaced by one that collects the written bytes and, on closing, stores
 * them in disk under the suggested name. The tests put files into the cloud, download them, and
 * unzip the archives to compare names and contents. disk and exported are shared between the tests
 * and therefore emptied before each.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { strFromU8, unzipSync } from "fflate";
import { beforeEach, expect, test, vi } from "vitest";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { setDownloadListener } from "./download-listener.ts";
import { downloadFile, downloadSelection } from "./downloads.ts";
import { createFolderUnique } from "./folders.ts";
import { fetchFileEntry } from "./nodes.ts";
import { openFiles } from "./testing/open-files.ts";
import { uploadFile } from "./upload-file.ts";
import { writeTextFile } from "./write-text-file.ts";

const cloud = testCloud();
/** The files on the person's disk. */
const disk = new Map<string, Buffer>();
const exported = vi.fn<(name: string, count: number) => void>();

beforeEach(() => {
  disk.clear();
  exported.mockClear();
  setDownloadListener(exported);
  Object.assign(window, {
    showSaveFilePicker: async ({ suggestedName }: { readonly suggestedName: string }) => ({
      async createWritable() {
        const parts: Uint8Array[] = [];
        return {
          write: async (bytes: Uint8Array) => void parts.push(bytes),
          // Drops all that was written, whatever size is asked for.
          truncate: async () => void parts.splice(0),
          seek: async () => undefined,
          // Only closing makes a file appear on the disk, so a download that breaks off leaves no
          // entry there.
          close: async () => void disk.set(suggestedName, Buffer.concat(parts)),
          abort: async () => undefined,
        };
      },
    }),
  });
});

test("a file that is damaged in the store never reaches the disk", async () => {
  const source = await openFiles(cloud.origin);
  await uploadFile(source, "/", new File(["the plan"], "plan.txt"));
  const entry = await fetchFileEntry(source, "/plan.txt");
  expect(await downloadFile(source, entry)).toBe(true);
  expect(disk.get("plan.txt")?.toString()).toBe("the plan");
  expect(exported.mock.calls).toEqual([["plan.txt", 1]]);

  disk.clear();
  // The content id leads from the entry to its stored chunks, whose files are named by their
  // digests.
  const { chunks } = Object.values(cloud.cloud.state.admissions).find(
    ({ contentId }) => contentId === entry.content?.id,
  )!;
  // "the plot" has eight bytes like "the plan", so comparing lengths wouldn't reveal the damage.
  writeFileSync(join(cloud.cloud.folder, "chunks", chunks[0]!.digest), "the plot");
  await expect(downloadFile(source, entry)).rejects.toThrow(
    "The file could not be downloaded. Please try again.",
  );
  expect(disk.size).toBe(0);
});

test("a folder is saved as an archive of all it holds", async () => {
  const source = await openFiles(cloud.origin);
  const trip = await createFolderUnique(source, "/", "Trip");
  // The name is taken, so the second folder gets a number. Its a.txt later meets the first
  // folder's in one archive.
  expect(await createFolderUnique(source, "/", "Trip")).toBe("/Trip 2");
  const inner = await createFolderUnique(source, trip, "Day 1");
  const write = (folder: string, name: string, text: string) =>
    uploadFile(source, folder, new File([text], name));
  await write(trip, "a.txt", "one");
  await write(trip, ".hidden", "secret");
  await write(inner, "b.txt", "two");
  await write(inner, "empty.txt", "");
  await write("/Trip 2", "a.txt", "three");

  const unzipped = (name: string) =>
    Object.entries(unzipSync(disk.get(name)!)).map(([path, bytes]) => `${path}: ${strFromU8(bytes)}`);
  await downloadSelection(source, await fetchFileEntry(source, trip));
  // The hidden file is left out, while the empty one is kept. Folders have entries of their own
  // that end in a slash.
  expect(unzipped("Trip.zip")).toEqual([
    "Trip/: ",
    "Trip/a.txt: one",
    "Trip/Day 1/: ",
    "Trip/Day 1/b.txt: two",
    "Trip/Day 1/empty.txt: ",
  ]);
  // Files from two folders lie side by side in this archive, so the second a.txt is renamed. The
  // new Trip.zip replaces the earlier one in disk.
  await downloadSelection(source, await fetchFileEntry(source, "/Trip/a.txt"), [
    "/Trip/a.txt",
    "/Trip 2/a.txt",
  ]);
  expect(unzipped("Trip.zip")).toEqual(["a.txt: one", "a 2.txt: three"]);
  // Folders aren't counted: the first archive holds a.txt, b.txt and empty.txt, which makes three.
  expect(exported.mock.calls).toEqual([
    ["Trip/a.txt", 3],
    ["a.txt", 2],
  ]);
});

test("files whose names a Mac takes for the same all come out of an archive", async () => {
  const source = await openFiles(cloud.origin);
  await createFolderUnique(source, "/", "Cups");
  await createFolderUnique(source, "/Cups", "glazes");
  await createFolderUnique(source, "/Cups", "Glazes");
  // The names differ only in case, once between files and once between folders. The files hold
  // their own paths as text, so they can be told apart after renaming.
  const paths = ["/Cups/Cup.txt", "/Cups/cup.txt", "/Cups/glazes/ash.txt", "/Cups/Glazes/ash.txt"];
  for (const path of paths) await writeTextFile(source, path, path);
  await downloadSelection(source, await fetchFileEntry(source, "/Cups"));
  // Folder entries have no bytes and drop out here.
  const unzipped = Object.entries(unzipSync(disk.get("Cups.zip")!)).filter(([, bytes]) => bytes.length > 0);
  // Lowercasing imitates a disk that ignores case: four different paths must remain, or one file
  // would overwrite another.
  expect(new Set(unzipped.map(([path]) => path.toLowerCase())).size).toBe(paths.length);
  expect(unzipped.map(([, bytes]) => strFromU8(bytes)).toSorted()).toEqual(paths.toSorted());
});

test("a program that is named like a picture is saved under the name that it really has", async () => {
  const source = await openFiles(cloud.origin);
  // U+202E reverses the direction in which the rest is displayed, so this name looks like
  // "cupexe.png".
  await uploadFile(source, "/", new File(["run"], "cup\u202Egnp.exe"));
  await uploadFile(source, "/", new File(["see"], "cup.png"));
  const entry = await fetchFileEntry(source, "/cup\u202Egnp.exe");
  expect(entry.name).toBe("cupgnp.exe");
  await downloadFile(source, entry);
  expect([...disk.keys()]).toEqual(["cupgnp.exe"]);
  await downloadSelection(source, entry, [entry.path, "/cup.png"]);
  expect(Object.keys(unzipSync(disk.get("Files.zip")!))).toEqual(["cupgnp.exe", "cup.png"]);
});

test("an archive unpacks into its own folder, whatever the names in it become there", async () => {
  const source = await openFiles(cloud.origin);
  await createFolderUnique(source, "/", "Odd");
  // Without their invisible characters, the last four names are empty, empty, ".." and ".profile".
  // In the first, a system that takes backslashes for separators would see a path through the
  // parent folder.
  const names = ["up\\..\\run.txt", "\u200B", "\u200B\u2060", "\u200B..", "\u2060.profile"];
  for (const name of names) await uploadFile(source, "/Odd", new File(["x"], name));
  // Without its invisible character this folder would be called "..", which means the parent
  // folder; the archive is expected to call it "File".
  await createFolderUnique(source, "/", ".\u200B.");
  await uploadFile(source, "/.\u200B.", new File(["x"], "run.txt"));
  await downloadSelection(source, await fetchFileEntry(source, "/Odd"), ["/Odd", "/.\u200B."]);
  expect(Object.keys(unzipSync(disk.get("Files.zip")!)).toSorted()).toEqual([
    "File/",
    "File/run.txt",
    "Odd/",
    "Odd/File",
    "Odd/File 2",
    "Odd/up-..-run.txt",
  ]);
});
