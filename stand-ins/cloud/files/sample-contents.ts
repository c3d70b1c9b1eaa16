/*
 * Reads sample files from disk and finds what was prepared or written about them by the id of
 * their content. Both lookups are built on first use and kept for the life of the process, so
 * later changes on disk don't show in them. Because the key comes from the bytes, a copy under
 * another name finds the same entry.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { type SampleDescription, sampleDescriptions } from "~/packages/samples/descriptions.ts";
import { sampleFiles } from "~/packages/samples/files.ts";
import { contentIdOf } from "./contents.ts";

/** Made beforehand, for sample files that this service can't draw or hear itself. */
interface PreparedPreview {
  readonly picture?: Uint8Array;
  readonly pdf?: Uint8Array;
  readonly preparingMs?: number;
  readonly peaks?: { readonly peaks: number[]; readonly perSecond: number };
}

const folder = join(import.meta.dirname, "../../../packages/samples/files");

let known: ReadonlyMap<string, PreparedPreview> | undefined;

export function readSample(file: string): Buffer {
  return readFileSync(join(folder, file));
}

export function preparedPreview(contentId: string): PreparedPreview {
  // Reads each sample that has a picture, PDF or peaks in full to compute its id, which is why it
  // waits for the first question. A sample with only `preparingMs` gets no entry.
  known ??= new Map(
    sampleFiles.flatMap((sample) =>
      "file" in sample && (sample.picture || sample.pdf || sample.peaks)
        ? [
            [
              contentIdOf(readSample(sample.file)),
              {
                ...(sample.picture && { picture: readSample(sample.picture) }),
                ...(sample.pdf && { pdf: readSample(sample.pdf) }),
                ...(sample.peaks && { peaks: JSON.parse(readSample(sample.peaks).toString()) }),
                ...(sample.preparingMs && { preparingMs: sample.preparingMs }),
              },
            ],
          ]
        : [],
    ),
  );
  // Contents without an entry give an empty object, so callers needn't check for undefined.
  return known.get(contentId) ?? {};
}

let described: ReadonlyMap<string, SampleDescription> | undefined;

/** What a content shows, when somebody has described it. */
export function descriptionOf(contentId: string): SampleDescription | undefined {
  described ??= new Map(
    Object.entries(sampleDescriptions).map(([file, description]) => [
      contentIdOf(readSample(file)),
      description,
    ]),
  );
  return described.get(contentId);
}
