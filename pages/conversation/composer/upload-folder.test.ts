import { expect, test, vi } from "vitest";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { listDirectoryPage } from "~/pages/repositories/directory.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { uploadFolder } from "./upload-folder.ts";

const cloud = testCloud();

interface Tree {
  readonly [name: string]: string | Tree | Error;
}

/** A folder as the browser hands it over, whose entries come in batches. */
function folder(name: string, tree: Tree): FileSystemDirectoryEntry {
  const entries = Object.entries(tree).map(([child, content]) => {
    if (typeof content === "object" && !(content instanceof Error)) return folder(child, content);
    const file = (resolve: (file: File) => void, reject: (error: Error) => void): void =>
      content instanceof Error ? reject(content) : resolve(new File([content], child));
    return { name: child, isDirectory: false, isFile: true, file };
  });
  const createReader = () => {
    const left = [...entries];
    return { readEntries: (resolve: (batch: unknown) => void) => resolve(left.splice(0, 2)) };
  };
  return { name, isDirectory: true, isFile: false, createReader } as never;
}

async function namesIn(source: RepositorySource, path: string): Promise<readonly string[]> {
  return (await listDirectoryPage(source, path, { token: "" }, true)).files.map(({ name }) => name);
}

test("a dropped folder arrives whole under a name of its own, or not at all", async () => {
  const source = await openFiles(cloud.origin);
  const { signal } = new AbortController();
  const drop = (tree: Tree) => uploadFolder(source, folder("Shots", tree), signal, vi.fn<() => void>());

  const ofMac = { ".DS_Store": "x", "Icon\r": "" };
  const shots = { "a:b.png": "1", "a-b.png": "2", ...ofMac, Day: { "c.txt": "3", Night: {} } };
  expect(await drop(shots)).toBe("/Attachments/Shots");
  expect(await namesIn(source, "/Attachments/Shots")).toEqual(["a-b 2.png", "a-b.png", "Day"]);
  expect(await namesIn(source, "/Attachments/Shots/Day")).toEqual(["c.txt", "Night"]);
  expect(await drop({ "d.txt": "4" })).toBe("/Attachments/Shots 2");

  const gone = new Error("The file is gone.");
  await expect(drop({ "e.txt": "5", "f.txt": gone })).rejects.toBe(gone);
  expect(await namesIn(source, "/Attachments")).toEqual(["Shots", "Shots 2"]);
});
