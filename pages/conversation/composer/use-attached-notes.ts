import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useRef, useState } from "react";
import { hasContent, type NoteDraft } from "~/pages/agent-work/notes/note-draft.ts";
import { projectBranchQuery } from "~/pages/files/client/branches.ts";
import { errorText } from "~/pages/files/client/errors.ts";
import { uploadPatiently } from "~/pages/files/client/retries.ts";
import { uploadAttachment } from "~/pages/files/client/upload-file.ts";
import {
  keepLocalPicture,
  releaseLocalPicture,
  updateLocalPicture,
} from "~/pages/files/pictures/local-pictures.ts";
import type { NoteImage } from "~/pages/agent-work/notes/note-images.ts";
import { holdUnsavedWork } from "~/pages/base/unsaved-work.ts";
import { toast } from "~/pages/ui/toast.tsx";
import type { DualText } from "./dual-text.ts";
import { type Notes, useKeptNotes } from "./kept-notes.ts";

interface Place {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly draftKey: string;
}

/** The notes on the files that a chat's next message takes along. Like those files, they outlast a reload. */
export function useAttachedNotes({ workspaceId, repositoryId, draftKey }: Place) {
  const cache = useQueryClient();
  const [kept, change] = useKeptNotes(draftKey);
  /** What only this page has of the notes' images, by the ids of the notes. */
  const [images, setImages] = useState<ReadonlyMap<string, NoteImage>>(new Map());
  const notes = useMemo(() => withImages(kept, images), [kept, images]);
  const [uploads, setUploads] = useState(0);
  const [failure, setFailure] = useState<unknown>();

  const held = useRef(images);
  useEffect(() => {
    held.current = images;
  }, [images]);
  const isHere = useRef(false);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
      for (const { picture } of held.current.values()) if (picture) releaseLocalPicture(picture);
    };
  }, []);

  const uploadImage = async (id: string, image: NoteImage, file: File): Promise<void> => {
    const repository = { workspaceId, repoId: repositoryId };
    const { branchId } = await uploadPatiently(() => cache.fetchQuery(projectBranchQuery(repository)));
    const path = await uploadAttachment({ repository, branchId }, file, {
      saved: (admissionId, at) => {
        if (image.picture) updateLocalPicture(image.picture, { repositoryId, path: at, admissionId });
      },
    });
    // The note may have another image by now, or be gone.
    setImages((all) => (all.get(id)?.file === file ? new Map(all).set(id, { ...image, path }) : all));
    change((all) =>
      mapNotes(all, (note) =>
        note.id === id && note.image?.path === "" ? { ...note, image: { path } } : note,
      ),
    );
  };
  const uploadImages = async (wanted: ReadonlyMap<string, NoteImage>): Promise<void> => {
    const missing = [...wanted].filter(([, { file, path }]) => file && !path);
    if (missing.length === 0) return;
    setUploads((count) => count + 1);
    const letGo = holdUnsavedWork();
    const results = await Promise.allSettled(
      missing.map(([id, image]) => uploadImage(id, image, image.file!)),
    );
    letGo();
    setUploads((count) => count - 1);
    const failed = results.find((result) => result.status === "rejected");
    if (!failed) return;
    setFailure(failed.reason);
    if (!isHere.current)
      toast.error("An image for a note didn’t upload.", { detail: errorText(failed.reason) });
  };

  const forget = (ids: ReadonlySet<string>, letGo: (picture: string) => void): void => {
    for (const id of ids) {
      const picture = images.get(id)?.picture;
      if (picture) letGo(picture);
    }
    setImages((all) => new Map([...all].filter(([id]) => !ids.has(id))));
  };

  const idsOf = (file: string): readonly string[] => (notes[file] ?? []).map(({ id }) => id);
  const hasUnsaved = (file: string): boolean =>
    notes[file]?.some(({ image }) => image !== undefined && !image.path) ?? false;
  return {
    notes,
    hasUnsaved,
    progress: uploads > 0 ? "Uploading images for notes…" : "",
    /** What kept an image from being uploaded. */
    error: imageErrorText(failure),
    retry: () => void uploadImages(images),
    /** Without their images, which go out once the notes are finished. */
    keep: (file: string, drafts: readonly NoteDraft[]): void => change((all) => ({ ...all, [file]: drafts })),
    annotate: (file: string, drafts: readonly NoteDraft[]): void => {
      const known = images;
      const next = new Map(
        drafts.flatMap(({ id, image }) => {
          if (!image?.file) return [];
          const before = known.get(id);
          return [[id, before?.file === image.file ? before : image] as const];
        }),
      );
      // Images of other files' notes stay. All others were this file's, also those of notes that were removed again.
      const others = new Set(Object.keys(notes).flatMap((name) => (name === file ? [] : idsOf(name))));
      const replaced = [...known].filter(
        ([id, image]) => !others.has(id) && image.file !== next.get(id)?.file,
      );
      forget(new Set(replaced.map(([id]) => id)), releaseLocalPicture);
      setImages((all) => new Map([...all, ...next]));
      change((all) => ({ ...all, [file]: drafts }));
      void uploadImages(next);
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
