import { expect, test, vi } from "vitest";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import type { RepositorySource } from "./branches.ts";
import { sliceBytes } from "./content-manifest.ts";
import { entryFile } from "./drag/dropped-entries.ts";
import { errorText, isQuotaExhausted } from "./errors.ts";
import { createFolder } from "./folders.ts";
import { findNode } from "./nodes.ts";
import { fetchBytes, openReadByPath } from "./open-read.ts";
import { branchSelector } from "./selectors.ts";
import { loseAnswers } from "./testing/lose-answers.ts";
import { openFiles } from "./testing/open-files.ts";
import { readTextFile } from "./text-file.ts";
import { uploadAttachment, uploadFile } from "./upload-file.ts";

const cloud = testCloud();

/** Slices that all differ, the last one short. */
function film(slices: number): File {
  const parts = Array.from({ length: slices }, (_, index) =>
    new Uint8Array(index === slices - 1 ? 99 : sliceBytes).fill(index + 1),
  );
  return new File(parts, "film.mov");
}

async function bytesAt(source: RepositorySource, path: string): Promise<Buffer> {
  const { downloadUrl } = await openReadByPath(source.repository, branchSelector(source), path);
  return Buffer.from(await (await fetchBytes(downloadUrl, path)).arrayBuffer());
}

test("an upload that is cut goes on where it ended, by itself or with the next try", async () => {
  const source = await openFiles(cloud.origin);
  const file = film(6);
  const fetched = vi.spyOn(globalThis, "fetch");
  /** The parts that were sent, and those of them that arrived. */
  const parts = () => {
    const sent = fetched.mock.calls.map(([url, request], call) => ({
      part: request?.method === "PUT" ? (url as URL).pathname.split("/").at(-1) : undefined,
      isStored: fetched.mock.settledResults[call]?.type === "fulfilled",
    }));
    return {
      all: sent.flatMap(({ part }) => part ?? []),
      stored: sent.flatMap(({ part, isStored }) => (isStored && part) || []),
    };
  };

  // Left as soon as the first of four parts has arrived
  const leaving = new AbortController();
  const said: string[] = [];
  const left = uploadAttachment(source, file, {
    signal: leaving.signal,
    progress: (text) => {
      said.push(text);
      if (text.endsWith("16%") && text.startsWith("Uploading")) leaving.abort(new Error("left"));
    },
  });
  await expect(left).rejects.toThrow("left");
  expect(said).toContain("Preparing film.mov… 59%");
  const stored = parts().stored;
  expect(stored).not.toEqual([]);

  // The store can't be reached until a part has failed
  cloud.setFaults({ "Bytes/Put": { cut: true } });
  fetched.mockClear();
  const path = await uploadAttachment(source, file, {
    progress: (text) => {
      if (text !== "Uploading film.mov… 0%") return;
      const failed = () => expect(fetched.mock.settledResults.map(({ type }) => type)).toContain("rejected");
      void vi.waitFor(failed).then(() => cloud.setFaults({}));
    },
  });
  expect(path).toBe("/Attachments/film.mov");
  expect((await bytesAt(source, path)).equals(Buffer.from(await file.arrayBuffer()))).toBe(true);
  const sent = parts().all;
  for (const part of stored) expect(sent).not.toContain(part);
  expect(sent.length).toBeGreaterThan(new Set(sent).size);
  fetched.mockRestore();
});

test("an attachment is there once, however long the answers to it get lost", async () => {
  const source = await openFiles(cloud.origin);
  loseAnswers("createAttachment", 5);
  expect(await uploadAttachment(source, new File(["cup"], "cup.txt"))).toBe("/Attachments/cup.txt");
  expect(await findNode(source, "/Attachments/cup 2.txt")).toBeUndefined();
});

test("a name with accents is the same one, however a Mac writes it", async () => {
  const source = await openFiles(cloud.origin);
  const name = "Café.txt".normalize("NFC");
  const fromMac = (text: string) => new File([text], name.normalize("NFD"));
  await uploadFile(source, "/", new File(["one"], name));
  expect(await uploadFile(source, "/", await entryFile(fromMac("two")))).toMatchObject({ path: `/${name}` });
  expect(await readTextFile(source, `/${name}`)).toMatchObject({ text: "two" });
  expect(await uploadAttachment(source, fromMac("three"))).toBe(`/Attachments/${name}`);
});

test("an attachment whose long name is cut is found under it, emoji included", async () => {
  const source = await openFiles(cloud.origin);
  const path = await uploadAttachment(source, new File(["cup"], `${"a".repeat(98)}${"🏺".repeat(30)}.txt`));
  expect(await readTextFile(source, path)).toMatchObject({ text: "cup" });
  expect(path).toMatch(/^\/Attachments\/a{98}🏺….*🏺\.txt$/u);
});

test("a save whose answer got lost goes on from its own version, whatever was done meanwhile", async () => {
  const source = await openFiles(cloud.origin);
  const write = (text: string, observed?: string) =>
    uploadFile(source, "/", new File([text], "plan.md"), { observed });
  const { admissionId } = await write("one");
  loseAnswers("applyEdits", 4);
  await expect(write("two", admissionId)).rejects.toThrow("lost");
  await createFolder(source, "/", "Elsewhere");
  await write("two and more", admissionId);
  expect(await readTextFile(source, "/plan.md")).toMatchObject({ text: "two and more" });
});

test("an upload without room says so", async () => {
  const source = await openFiles(cloud.origin);
  const [some] = Object.values(cloud.cloud.state.admissions);
  cloud.cloud.state.admissions["huge"] = {
    ...some!,
    id: "huge",
    repositoryId: source.repository.repoId,
    state: "ready",
    contentId: "huge",
    length: 1024 ** 5,
  };
  const error: unknown = await uploadAttachment(source, new File(["words"], "a.txt")).catch(
    (reason: unknown) => reason,
  );
  expect(isQuotaExhausted(error)).toBe(true);
  expect(errorText(new Error("outer", { cause: error }))).toBe("Your storage is full.");
});

test("a file that somebody else wrote meanwhile is not overwritten", async () => {
  const source = await openFiles(cloud.origin);
  const write = (text: string, observed?: string) =>
    uploadFile(source, "/", new File([text], "plan.md"), { observed });
  const { admissionId } = await write("one");
  await write("two", admissionId);
  await expect(write("three", admissionId)).rejects.toThrow(
    "plan.md changed since you opened it. Reload before saving.",
  );
  expect(await readTextFile(source, "/plan.md")).toMatchObject({ text: "two", pending: false });
  await expect(uploadFile(source, "/gone", new File([], "a.txt"))).rejects.toThrow("a.txt's folder is gone.");
  expect(await uploadFile(source, "/", new File([], "empty.txt"))).toMatchObject({ path: "/empty.txt" });
  expect(await readTextFile(source, "/empty.txt")).toMatchObject({ text: "" });
});
