import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useRef, useState } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { fileAnnotationsOf } from "~/pages/agent-work/notes/message-annotations.ts";
import type { DroppedItem } from "~/pages/base/drag-types.ts";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { projectBranchQuery, type RepositorySource } from "~/pages/files/client/branches.ts";
import { type FileEntry, placeholderFileEntry } from "~/pages/files/client/file-entry.ts";
import { uploadAttachment } from "~/pages/files/client/upload-file.ts";
import { canMakeLocalPicture } from "~/pages/files/pictures/decode-picture.ts";
import {
  createLocalPicture,
  getLocalPicture,
  keepLocalPicture,
  releaseLocalPicture,
  subscribeLocalPictures,
  updateLocalPicture,
} from "~/pages/files/pictures/local-pictures.ts";
import { useRepository } from "../live/data/repository-scope.tsx";
import { useDraft } from "../live/data/drafts.ts";
import { attachedPaths, filesSuffix } from "../live/sending/attached-files.ts";
import type { AttachmentPreview, AttachmentsState, PendingUpload } from "./attachments-state.ts";
import { uploadErrorText } from "./upload-error-text.ts";
import { uploadFolder } from "./upload-folder.ts";
import { useAttachedNotes } from "./use-attached-notes.ts";

interface Place {
  readonly workspaceId: string;
  /** Under which the chat keeps what is unsent. */
  readonly draftKey: string;
}

interface Failure {
  readonly error: unknown;
  /** What didn't arrive. */
  readonly items: readonly DroppedItem[];
}

/** Longer than this, nobody waits for the pictures of what is being uploaded. */
const picturesDelayMs = 250;

/** What a chat's next message carries. Like its text, it outlasts a reload. */
export function useAttachments({ workspaceId, draftKey }: Place): AttachmentsState {
  const home = useRepository(workspaceId);
  const repositoryId = home.state === "known" ? home.id : "";
  const cache = useQueryClient();
  const [kept, setKept] = useDraft(draftKey + filesSuffix);
  const tiles = useMemo(
    () => attachedPaths(kept).map((path) => tileOf(workspaceId, path)),
    [workspaceId, kept],
  );
  const [leaving, setLeaving] = useState<ReadonlySet<string>>(new Set());
  const [waiting, setWaiting] = useState<readonly PendingUpload[]>([]);
  const [progress, setProgress] = useState("");
  const [failure, setFailure] = useState<Failure>();
  const [previews, setPreviews] = useState<ReadonlyMap<string, AttachmentPreview>>(new Map());
  const upload = useRef<AbortController>(undefined);
  const noted = useAttachedNotes({ workspaceId, repositoryId, draftKey });

  const held = useRef(previews);
  useEffect(() => {
    held.current = previews;
  }, [previews]);
  useEffect(
    () => () => {
      upload.current?.abort();
      for (const { picture } of held.current.values()) releaseLocalPicture(picture);
    },
    [],
  );

  const append = (paths: readonly string[]): void =>
    setKept((text) => JSON.stringify([...new Set([...attachedPaths(text), ...paths])]));
  const drop = (ids: ReadonlySet<string>, isSent = false): void => {
    noted.drop(ids, isSent);
    setKept((text) => JSON.stringify(attachedPaths(text).filter((path) => !ids.has(idOf(path)))));
    for (const id of ids) if (previews.has(id)) releaseLocalPicture(previews.get(id)!.picture);
    setPreviews((all) => new Map([...all].filter(([id]) => !ids.has(id))));
    setLeaving((all) => new Set([...all].filter((id) => !ids.has(id))));
  };

  const add = async (items: readonly DroppedItem[]): Promise<void> => {
    const [first] = items;
    if (upload.current || !repositoryId || !first) return;
    const running = new AbortController();
    upload.current = running;
    const { signal } = running;
    const pending = items.map(pendingOf);
    const arrived = new Set<PendingUpload>();
    const failures: unknown[] = [];
    setFailure(undefined);
    setProgress(`Uploading ${first.name}…`);
    void picturesSettled(pending, signal).then(() => {
      if (upload.current === running) setWaiting(pending.filter((one) => !arrived.has(one)));
    });

    try {
      const repository = { workspaceId, repoId: repositoryId };
      const { branchId } = await cache.fetchQuery(projectBranchQuery(repository));
      for (const [index, item] of items.entries()) {
        const one = pending[index]!;
        try {
          const path = await uploadItem({ repository, branchId }, item, one.picture, signal, setProgress);
          arrived.add(one);
          const { picture, video } = one;
          if (picture) setPreviews((all) => new Map(all).set(idOf(path), { picture, video }));
          setWaiting((all) => all.filter((other) => other !== one));
          append([path]);
        } catch (error) {
          if (signal.aborted) return;
          failures.push(error);
        }
      }
      void cache.invalidateQueries({
        queryKey: queryKeys.files(workspaceId),
        predicate: ({ queryKey }) => queryKey[4] === `zmfs:${repositoryId}` && queryKey[2] !== "path",
      });
    } catch (error) {
      failures.push(error);
    } finally {
      for (const { picture } of pending.filter((one) => !arrived.has(one)))
        if (picture) releaseLocalPicture(picture);
      upload.current = undefined;
      if (!signal.aborted) {
        setProgress("");
        setWaiting([]);
        const missing = items.filter((_, index) => !arrived.has(pending[index]!));
        if (failures.length > 0) setFailure({ error: failureOf(failures), items: missing });
      }
    }
  };

  const files = tiles.filter(({ id }) => !leaving.has(id));
  const unsavedAnnotations = files.some(({ id }) => noted.hasUnsaved(id));
  const hasLostImage = unsavedAnnotations && noted.progress === "";
  return {
    repositoryId,
    tiles,
    leaving,
    files,
    waiting,
    previews,
    references: files.map(({ id, directory }) => ({ path: id.slice(1) + (directory ? "/" : "") })),
    annotations: noted.notes,
    messageAnnotations: files.flatMap(({ id }) => {
      const notes = noted.notes[id] ?? [];
      return notes.length > 0 ? [fileAnnotationsOf(id, notes)] : [];
    }),
    progress: progress || noted.progress,
    unsavedAnnotations,
    error: failure ? uploadErrorText(failure.error) : hasLostImage ? noted.error : undefined,
    retry: failure ? () => void add(failure.items) : hasLostImage ? noted.retry : undefined,
    ready: repositoryId !== "",
    blocked: home.state === "none" ? home.why : undefined,
    add: (items) => void add(items),
    attach: (paths) => {
      append(paths);
      const ids = new Set(paths.map(idOf));
      setLeaving((all) => new Set([...all].filter((id) => !ids.has(id))));
    },
    annotate: noted.annotate,
    remove: (id) => {
      if (prefersReducedMotion()) drop(new Set([id]));
      else setLeaving((all) => new Set(all).add(id));
    },
    left: (id) => drop(new Set([id])),
    clear: (sent) => {
      const ids = new Set(sent.map((path) => idOf(`/${path}`)));
      // The message shows them until the service has made its own.
      for (const id of ids) if (previews.has(id)) keepLocalPicture(previews.get(id)!.picture);
      drop(ids, true);
      setFailure(undefined);
    },
  };
}

function idOf(path: string): string {
  return path.replace(/\/$/, "");
}

function tileOf(workspaceId: string, path: string): FileEntry {
  const entry = placeholderFileEntry(workspaceId, idOf(path));
  return path.endsWith("/") ? { ...entry, directory: true, content: undefined } : entry;
}

function pendingOf(item: DroppedItem): PendingUpload {
  const id = crypto.randomUUID();
  const { name } = item;
  if (!(item instanceof File)) return { id, name, folder: true, video: false, picture: undefined };
  const picture = canMakeLocalPicture(item) ? createLocalPicture(item) : undefined;
  return { id, name, folder: false, video: item.type.startsWith("video/"), picture };
}

/** Gives the path; a folder's ends in a slash. */
async function uploadItem(
  source: RepositorySource,
  item: DroppedItem,
  picture: string | undefined,
  signal: AbortSignal,
  progress: (text: string) => void,
): Promise<string> {
  if (!(item instanceof File)) return `${await uploadFolder(source, item, signal, progress)}/`;
  const saved = (admissionId: string, path: string): void => {
    const repositoryId = source.repository.repoId ?? "";
    if (picture) updateLocalPicture(picture, { repositoryId, path, admissionId });
  };
  return uploadAttachment(source, item, { signal, progress, saved });
}

/** Resolves when every picture is there or can't be made, or when it takes too long. */
function picturesSettled(pending: readonly PendingUpload[], signal: AbortSignal): Promise<void> {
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
      if (!isDecoding || signal.aborted) done();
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
