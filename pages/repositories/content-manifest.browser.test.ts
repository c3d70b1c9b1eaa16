/*
 * Runs contentManifestOf on five full slices and a rest of three bytes, more than are read at
 * once, and checks the order of the chunks, the progress texts and cancelling.
 */
import { expect, test } from "vitest";
import { contentManifestOf, sliceBytes } from "./content-manifest.ts";
import { digestOf } from "./digest.ts";

const sizes = [sliceBytes, sliceBytes, sliceBytes, sliceBytes, sliceBytes, 3];
/**
 * Filled with their index, so that a chunk in the wrong place shows by its digest.
 */
const slices = sizes.map((size, index) => new Uint8Array(size).fill(index));

test("a film is described slice by slice, in their order", async () => {
  const texts: string[] = [];
  const manifest = await contentManifestOf(new File(slices, "film.mov"), undefined, (text) =>
    texts.push(text),
  );
  const digests = await Promise.all(slices.map(digestOf));
  expect(manifest.chunks).toEqual(
    digests.map((digest, index) => ({ digest, length: BigInt(sizes[index]!) })),
  );
  expect(manifest.totalLength).toBe(BigInt(5 * sliceBytes + 3));
  expect(texts).toHaveLength(6);
  // Progress is told before a slice is read: the last offset is 41,943,040 of 41,943,043 bytes,
  // which rounds down to 99.
  expect(texts.at(-1)).toBe("Preparing film.mov… 99%");
});

test("it stops when the upload is called off", async () => {
  const end = new AbortController();
  const reason = new Error("Called off");
  // The first text aborts the signal, and the next reader to check it throws the reason, the very
  // same object.
  const manifest = contentManifestOf(new File(slices, "film.mov"), end.signal, () => end.abort(reason));
  await expect(manifest).rejects.toBe(reason);
});
