import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useState } from "react";
import { fileAnnotationsOf } from "~/pages/agent-work/notes/message-annotations.ts";
import type { DroppedItem } from "~/pages/base/drag-types.ts";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { withoutSlash, withSlash } from "~/pages/base/workspace-path.ts";
import { canMakeLocalPicture } from "~/pages/files/pictures/decode-picture.ts";
import {
  createLocalPicture,
  getLocalPicture,
  keepLocalPicture,
  releaseLocalPicture,
  subscribeLocalPictures,
  updateLocalPicture,
} from "~/pages/files/pictures/local-pictures.ts";
import { projectBranchQuery, type RepositorySource } from "~/pages/repositories/branches.ts";
import { type FileEntry, placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { uploadPatiently } from "~/pages/repositories/retries.ts";
import { unsavedEditKey, useUnsavedEditKeys } from "~/pages/repositories/unsaved-edits.ts";
import { addToUpload, leaveOut, startUpload, useUpload } from "~/pages/repositories/uploads.ts";
import { useFollowedFiles } from "~/pages/repositories/use-followed-files.ts";
import { useRepository } from "~/pages/threads/data/repository-scope.tsx";
import { useAttached } from "~/pages/threads/sending/attached-files.ts";
import { keepUnsent } from "~/pages/threads/sending/kept-unsent.ts";
import type { AttachmentPreview, AttachmentsState, PendingUpload } from "./attachments-state.ts";
import type { DualText } from "./dual-text.ts";
import { uploadErrorText } from "./upload-error-text.ts";
import { useAttachedNotes } from "./use-attached-notes.ts";
import { useDeleted } from "./use-deleted.ts";

interface Place {
  readonly workspaceId: string;
  /** Under which the chat keeps what is unsent. */
  readonly draftKey: string;
}

/** Longer than this, nobody waits for the pictures of what is being uploaded. */
const picturesDelayMs = 250;

/** What a chat's next message carries. Like its text, it outlasts a reload. */
export function useAttachments({ workspaceId, draftKey }: Place): AttachmentsState {
  const home = useRepository(workspaceId);
  const repositoryId = home.state === "known" ? home.id : "";
  const cache = useQueryClient();
  const paths = useAttached(draftKey, repositoryId);
  useFollowedFiles(workspaceId, repositoryId, paths.length > 0);
  const tiles = useMemo(() => paths.map((path) => tileOf(workspaceId, path)), [workspaceId, paths]);
  const [leaving, setLeaving] = useState<ReadonlySet<string>>(new Set());
  const place = `message:${draftKey}`;
  const upload = useUpload<PendingUpload>(place);
  const [arePicturesSettled, setPicturesSettled] = useState(true);
  const [previews, setPreviews] = useState<ReadonlyMap<string, AttachmentPreview>>(new Map());
  const noted = useAttachedNotes({ workspaceId, repositoryId, draftKey });

  const held = useLatest(previews);
  const isHere = useIsHere();
  useEffect(
    () => () => {
      for (const { picture } of held.current.values()) releaseLocalPicture(picture);
    },
    [held],
  );

  const drop = (ids: ReadonlySet<string>, isSent = false): void => {
    noted.drop(ids, isSent);
    keepUnsent(draftKey, { type: "detach", files: [...ids].flatMap((id) => [id, `${id}/`]) });
    for (const id of ids) if (previews.has(id)) releaseLocalPicture(previews.get(id)!.picture);
    setPreviews((all) => new Map([...all].filter(([id]) => !ids.has(id))));
    setLeaving((all) => new Set([...all].filter((id) => !ids.has(id))));
  };

  const start = (pending: readonly PendingUpload[]): void => {
    setPicturesSettled(false);
    void picturesSettled(pending).then(() => setPicturesSettled(true));
    startUpload(place, pending, async ({ signal, left, progress, arrived }) => {
      const failures: unknown[] = [];
      const repository = { workspaceId, repoId: repositoryId };
      const { branchId } = await uploadPatiently(
        () => cache.fetchQuery(projectBranchQuery(repository)),
        signal,
      );
      const tried = new Set<PendingUpload>();
      const next = (): PendingUpload | undefined => left().find((one) => !tried.has(one));
      for (let one = next(); one && !signal.aborted; one = next()) {
        tried.add(one);
        const own = AbortSignal.any([signal, one.end.signal]);
        try {
          const path = await uploadItem({ repository, branchId }, one, own, progress);
          const { picture, video } = one;
          if (picture && isHere.current)
            setPreviews((all) => new Map(all).set(idOf(path), { picture, video }));
          else if (picture) releaseLocalPicture(picture);
          arrived(one);
          keepUnsent(draftKey, { type: "attach", files: [path] });
        } catch (error) {
          if (!own.aborted) failures.push(error);
        }
      }
      if (failures.length > 0) throw failureOf(failures);
    });
  };
  const waiting = upload?.items ?? [];
  const hasFailed = upload?.isRunning === false;
  const add = (items: readonly DroppedItem[]): void => {
    if (!repositoryId || items.length === 0) return;
    const added = items.map(pendingOf);
    // What didn't arrive before gets another chance.
    if (!addToUpload(place, added)) start([...waiting, ...added]);
  };

  const files = tiles.filter(({ id }) => !leaving.has(id));
  const deleted = useDeleted(workspaceId, repositoryId, files);
  const edited = [...useUnsavedEditKeys()];
  const unsaved = files.filter(({ path, directory }) => {
    const key = unsavedEditKey(repositoryId, path);
    return edited.some((one) => one === key || (directory && one.startsWith(`${key}/`)));
  });
  const unsavedAnnotations = files.some(({ id }) => noted.hasUnsaved(id));
  const hasLostImage = unsavedAnnotations && noted.progress === "";
  return {
    repositoryId,
    tiles,
    leaving,
    files,
    deleted: new Set(deleted.map(({ id }) => id)),
    unsaved: unsavedText(unsaved.map(({ name }) => name)),
    waiting: arePicturesSettled ? waiting : [],
    hasFailed,
    previews,
    references: files.map(({ id, directory }) => ({ path: withoutSlash(id) + (directory ? "/" : "") })),
    annotations: noted.notes,
    messageAnnotations: files.flatMap(({ id }) => {
      const notes = noted.notes[id] ?? [];
      return notes.length > 0 ? [fileAnnotationsOf(id, notes)] : [];
    }),
    progress: upload?.progress || noted.progress,
    unsavedAnnotations,
    error: hasFailed
      ? uploadErrorText(upload.error)
      : hasLostImage
        ? noted.error
        : deletedText(deleted.map(({ name }) => name)),
    retry: hasFailed ? () => start(waiting) : hasLostImage ? noted.retry : undefined,
    ready: repositoryId !== "",
    blocked: home.state === "none" ? home.why : undefined,
    add,
    attach: (added) => {
      keepUnsent(draftKey, { type: "attach", files: added });
      const ids = new Set(added.map(idOf));
      setLeaving((all) => new Set([...all].filter((id) => !ids.has(id))));
    },
    keepNotes: noted.keep,
    annotate: noted.annotate,
    remove: (id) => {
      if (prefersReducedMotion()) drop(new Set([id]));
      else setLeaving((all) => new Set(all).add(id));
    },
    leaveOut: (one) => {
      one.end.abort();
      if (one.picture) releaseLocalPicture(one.picture);
      leaveOut(place, one);
    },
    left: (id) => drop(new Set([id])),
    clear: (sent) => {
      const ids = new Set(sent.map((path) => idOf(withSlash(path))));
      // The message shows them until the service has made its own.
      for (const id of ids) if (previews.has(id)) keepLocalPicture(previews.get(id)!.picture);
      drop(ids, true);
    },
  };
}

function deletedText([first, ...others]: readonly string[]): DualText | undefined {
  if (first === undefined) return undefined;
  const what = others.length > 0 ? `${others.length + 1} attached files were` : `${first} was`;
  return { long: `${what} deleted. Remove what is gone to send your message.`, short: `${what} deleted` };
}

/** Short, since the file itself is mostly open beside the chat. */
function unsavedText([first, ...others]: readonly string[]): DualText | undefined {
  if (first === undefined) return undefined;
  const count = others.length + 1;
  return others.length > 0
    ? { long: `Save ${count} attached files to send their changes.`, short: `${count} files aren’t saved` }
    : { long: `Save ${first} to send its changes.`, short: `${first} isn’t saved` };
}

function idOf(path: string): string {
  return path.replace(/\/$/, "");
}

function tileOf(workspaceId: string, path: string): FileEntry {
  const entry = placeholderFileEntry(workspaceId, idOf(path));
  return path.endsWith("/") ? { ...entry, directory: true, content: undefined } : entry;
}

function pendingOf(item: DroppedItem): PendingUpload {
  const { name } = item;
  const own = { id: crypto.randomUUID(), name, item, end: new AbortController() };
  if (!(item instanceof File)) return { ...own, folder: true, video: false, picture: undefined };
  const picture = canMakeLocalPicture(item) ? createLocalPicture(item) : undefined;
  return { ...own, folder: false, video: item.type.startsWith("video/"), picture };
}

/** Gives the path; a folder's ends in a slash. */
async function uploadItem(
  source: RepositorySource,
  { item, picture }: PendingUpload,
  signal: AbortSignal,
  progress: (text: string) => void,
): Promise<string> {
  if (!(item instanceof File)) {
    const { uploadFolder } = await import("./upload-folder.ts");
    return `${await uploadFolder(source, item, signal, progress)}/`;
  }
  const saved = (admissionId: string, path: string): void => {
    const repositoryId = source.repository.repoId;
    if (picture) updateLocalPicture(picture, { repositoryId, path, admissionId });
  };
  const { uploadAttachment } = await import("~/pages/repositories/upload-file.ts");
  return uploadPatiently(() => uploadAttachment(source, item, { signal, progress, saved }), signal);
}

/** Resolves when every picture is there or can't be made, or when it takes too long. */
function picturesSettled(pending: readonly PendingUpload[]): Promise<void> {
  return new Promise((resolve) => {
    const done = (): void => {
      clearTimeout(timer);
      leave();
      resolve();
    };
    const look = (): void => {
      const isDecoding = pending.some(
        ({ picture }) => picture && getLocalPicture(picture)?.state === "decoding",
      );
      if (!isDecoding) done();
    };
    const timer = setTimeout(done, picturesDelayMs);
    const leave = subscribeLocalPictures(look);
    look();
  });
}

function failureOf(failures: readonly unknown[]): unknown {
  const [cause] = failures;
  return failures.length === 1
    ? cause
    : new Error(`${failures.length} files did not finish uploading. Try again.`, { cause });
}
