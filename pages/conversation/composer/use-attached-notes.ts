import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useState } from "react";
import { hasContent, type NoteDraft } from "~/pages/agent-work/notes/note-draft.ts";
import type { NoteImage } from "~/pages/agent-work/notes/note-images.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import {
  keepLocalPicture,
  releaseLocalPicture,
  updateLocalPicture,
} from "~/pages/files/pictures/local-pictures.ts";
import { projectBranchQuery } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { uploadPatiently } from "~/pages/repositories/retries.ts";
import { addToUpload, leaveOut, startUpload, useUpload } from "~/pages/repositories/uploads.ts";
import type { DualText } from "./dual-text.ts";
import { type Notes, useKeptNotes } from "./kept-notes.ts";

interface Place {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly draftKey: string;
}

/** An image on its way to the service, or that didn't get there. */
interface ImageUpload {
  /** Of its note. */
  readonly id: string;
  readonly name: string;
  readonly file: File;
  readonly image: NoteImage;
}

const noUploads: readonly ImageUpload[] = [];
/** Where images have arrived: the notes in a dialog that was opened before that don't know. */
const uploadedPaths = new WeakMap<File, string>();

/** The notes on the files that a chat's next message takes along. Like those files, they outlast a reload. */
export function useAttachedNotes({ workspaceId, repositoryId, draftKey }: Place) {
  const cache = useQueryClient();
  const [kept, change] = useKeptNotes(draftKey);
  const place = `notes:${draftKey}`;
  const upload = useUpload<ImageUpload>(place);
  const waiting = upload?.items ?? noUploads;
  /** The images that arrived while this page showed them, by the ids of their notes. */
  const [arrived, setArrived] = useState<ReadonlyMap<string, NoteImage>>(new Map());
  const images = useMemo(
    () => new Map([...arrived, ...waiting.map(({ id, image }) => [id, image] as const)]),
    [arrived, waiting],
  );
  const notes = useMemo(() => withImages(kept, images), [kept, images]);

  const held = useLatest(arrived);
  const isHere = useIsHere();
  useEffect(
    () => () => {
      for (const { picture } of held.current.values()) if (picture) releaseLocalPicture(picture);
    },
    [held],
  );

  const start = (items: readonly ImageUpload[]): void =>
    startUpload(place, items, async ({ signal, left, arrived: markArrived }) => {
      const repository = { workspaceId, repoId: repositoryId };
      const { branchId } = await uploadPatiently(
        () => cache.fetchQuery(projectBranchQuery(repository)),
        signal,
      );
      const uploadImage = async (one: ImageUpload): Promise<void> => {
        const { id, file, image } = one;
        const { picture } = image;
        const { uploadAttachment } = await import("~/pages/repositories/upload-file.ts");
        const path = await uploadAttachment({ repository, branchId }, file, {
          signal,
          saved: (admissionId, at) => {
            if (picture) updateLocalPicture(picture, { repositoryId, path: at, admissionId });
          },
        });
        uploadedPaths.set(file, path);
        // The note may have another image by now, or be gone.
        if (!left().includes(one)) return;
        if (isHere.current) setArrived((all) => new Map(all).set(id, { ...image, path }));
        else if (picture) releaseLocalPicture(picture);
        change((all) => mapNotes(all, (note) => (note.id === id ? { ...note, image: { path } } : note)));
        markArrived(one);
      };
      const tried = new Set<ImageUpload>();
      const failures: unknown[] = [];
      const next = () => left().filter((one) => !tried.has(one));
      for (let some = next(); some.length > 0; some = next()) {
        for (const one of some) tried.add(one);
        await Promise.all(
          some.map((one) => uploadImage(one).catch((error: unknown) => void failures.push(error))),
        );
      }
      if (failures.length > 0) throw failures[0];
    });

  const forget = (ids: ReadonlySet<string>, letGo: (picture: string) => void): void => {
    for (const id of ids) {
      const picture = images.get(id)?.picture;
      if (picture) letGo(picture);
    }
    for (const one of waiting) if (ids.has(one.id)) leaveOut(place, one);
    setArrived((all) => new Map([...all].filter(([id]) => !ids.has(id))));
  };

  const idsOf = (file: string): readonly string[] => (notes[file] ?? []).map(({ id }) => id);
  const hasUnsaved = (file: string): boolean =>
    notes[file]?.some(({ image }) => image !== undefined && !image.path) ?? false;
  return {
    notes,
    hasUnsaved,
    progress: upload?.isRunning ? "Uploading images for notes…" : "",
    /** What kept an image from being uploaded. */
    error: imageErrorText(upload?.error),
    retry: () => start(waiting),
    /** Without their images, which go out once the notes are finished. */
    keep: (file: string, written: readonly NoteDraft[]): void =>
      change((all) => ({ ...all, [file]: written.map(withUploadedPath) })),
    annotate: (file: string, written: readonly NoteDraft[]): void => {
      const drafts = written.map(withUploadedPath);
      const picked = new Map(
        drafts.flatMap(({ id, image }) => (image?.file ? [[id, image.file] as const] : [])),
      );
      // Images of other files' notes stay. All others were this file's, also those of notes that were removed again.
      const others = new Set(Object.keys(notes).flatMap((name) => (name === file ? [] : idsOf(name))));
      const replaced = [...images].filter(([id, image]) => !others.has(id) && image.file !== picked.get(id));
      const gone = new Set(replaced.map(([id]) => id));
      forget(gone, releaseLocalPicture);
      change((all) => ({ ...all, [file]: drafts }));
      const added = drafts.flatMap(({ id, image }) =>
        image?.file && !image.path && images.get(id)?.file !== image.file
          ? [{ id, name: image.file.name, file: image.file, image }]
          : [],
      );
      // What didn't arrive before gets another chance.
      const missing = [...waiting.filter(({ id }) => !gone.has(id)), ...added];
      if (missing.length > 0 && !addToUpload(place, added)) start(missing);
    },
    /** Lets go of the images. What a message has taken along shows until the service has its own pictures. */
    drop: (files: ReadonlySet<string>, isSent: boolean): void => {
      forget(new Set([...files].flatMap(idsOf)), (picture) => {
        if (isSent) keepLocalPicture(picture);
        releaseLocalPicture(picture);
      });
    },
  };
}

function withUploadedPath(note: NoteDraft): NoteDraft {
  const path = note.image?.file && uploadedPaths.get(note.image.file);
  return path ? { ...note, image: { ...note.image, path } } : note;
}

/** After a reload, an image that had not been uploaded is gone, and a note that was nothing else. */
function withImages(notes: Notes, images: ReadonlyMap<string, NoteImage>): Notes {
  const whole = mapNotes(notes, (note) => {
    const image = images.get(note.id) ?? (note.image?.path ? note.image : undefined);
    return { ...note, image };
  });
  return Object.fromEntries(Object.entries(whole).map(([file, list]) => [file, list.filter(hasContent)]));
}

function mapNotes(notes: Notes, next: (note: NoteDraft) => NoteDraft): Notes {
  return Object.fromEntries(Object.entries(notes).map(([file, list]) => [file, list.map(next)]));
}

function imageErrorText(error: unknown): DualText {
  return {
    long: error === undefined ? "An image for a note didn’t upload." : errorText(error),
    short: "A note’s image didn’t upload",
  };
}
