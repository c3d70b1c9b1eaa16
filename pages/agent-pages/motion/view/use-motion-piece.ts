/*
 * Joins the parts of a motion piece into one object for the views: its versions and their frames,
 * the player, the editing state, notes, sound, export and restore. Messages from the frames come
 * in through `hear`, which loads a piece or changes the editing state; `useTellPiece` is given
 * what goes the other way. The returned actions combine the parts in a fixed order, mostly pausing
 * and leaving a watched render before they move the time or change what is shown. Which revision
 * is open is shared with the caller through `openAt` and `onShow`.
 */
import type { JsonValue } from "@bufbuild/protobuf";
import { useMemo, useState } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useFirstName } from "~/pages/base/people.ts";
import type { Rect } from "../data/notes-document.ts";
import { useStoryboard } from "../data/storyboard-query.ts";
import { useMotionNotes } from "../data/use-motion-notes.ts";
import type { MotionVersion } from "../data/versions.ts";
import { type FinishedRender, useExport } from "./export/use-export.ts";
import { normalizeSoundDesign } from "../sound/sound-design.ts";
import { isApplying } from "./note-progress.ts";
import { useRenderWatching } from "./export/use-render-watching.ts";
import { useApplyNotes } from "./notes/use-apply-notes.ts";
import { useNoteWriting } from "./notes/use-note-writing.ts";
import { useMusicLevel } from "./notes/use-music-level.ts";
import { parseElement, parseInside, parseRect } from "./piece-signals.ts";
import { keptMoment, posterSeconds } from "./scene-moments.ts";
import { isMusic, isSameRect, subjectOf } from "./selection.ts";
import { type ShownNote, showNotes } from "./shown-notes.ts";
import { useEditing } from "./use-editing.ts";
import { useNoteProgress, useSettling } from "./use-note-progress.ts";
import { usePieceFrames } from "./use-piece-frames.ts";
import { usePiecePlayer } from "./use-piece-player.ts";
import { usePieceSessions } from "./use-piece-sessions.ts";
import { usePieceSound } from "./use-piece-sound.ts";
import { useTellPiece } from "./use-tell-piece.ts";
import { usePieceVersions } from "./use-piece-versions.ts";
import { useRestore } from "./use-restore.ts";
import { useLastView, useRememberView } from "./view-memory.ts";

export interface MotionPieceProps {
  readonly workspaceId: string;
  /** The piece's page. */
  readonly path: string;
  readonly title: string;
  /** Its presented versions, the oldest first; at least one. */
  readonly presented: readonly PresentedUi[];
  /** The revision that somebody asked to see; empty for the newest. */
  readonly openAt: string;
  /** Tells which revision the person chose; empty for the newest. */
  readonly onShow: (revision: string) => void;
}

/** Notes this close to a moment are about it. */
const sameMomentSeconds = 0.06;

/** Everything that there is to a motion piece on screen, and all that can be done with it. */
export function useMotionPiece({ workspaceId, path, title, presented, openAt, onShow }: MotionPieceProps) {
  // The view is remembered for each piece in each workspace, so the same path in two workspaces
  // doesn't mix.
  const viewKey = `${workspaceId}:${path}`;
  const start = useLastView(viewKey);
  const author = useFirstName();
  // The last one is the newest. An empty `presented` would throw here.
  const { revisionId, sessionId } = presented.at(-1)!;
  const asked = { workspaceId, sessionId, path, title };
  const notes = useMotionNotes(workspaceId, path, revisionId);
  const tracked = useNoteProgress(notes.document);
  // True while notes settle or at least one is being applied.
  const isChanging = tracked.isSettling || notes.document.notes.some(isApplying);
  const versions = usePieceVersions({ workspaceId, path, presented, notes, isChanging });
  const frames = usePieceFrames(versions.shownRevision);
  // Compares revisions, with an empty string where there is none yet.
  const pieceState = {
    last: versions.lastTold?.revision ?? "",
    followed: versions.followed,
    newest: versions.newestRevision,
    // Who looks at an older version knows that its picture lacks the changes.
    ready: versions.chosen ? versions.newestRevision : (frames.ready?.revision ?? ""),
  };
  useSettling(tracked, notes.document, pieceState);
  const shownNotes = showNotes(notes.document, tracked.progress, pieceState);

  // The duration is 0 until a frame is ready; the player starts from the remembered view.
  const player = usePiecePlayer(frames.ready?.duration ?? 0, start);
  const editing = useEditing(start);
  const sessions = usePieceSessions(workspaceId, sessionId);
  const video = useExport({ piece: asked, notes, sessions, author });
  const restore = useRestore({ path, presented, notes, versions, author });
  const [shownVideo, setShownVideo] = useState<FinishedRender>();
  const [isDrawerOpen, setDrawerOpen] = useState(start.isDrawerOpen);
  const [openNoteId, setOpenNoteId] = useState("");
  const [rects, setRects] = useState<Readonly<Record<string, Rect>>>({});
  // Gets no revision until the frames are ready.
  const storyboard = useStoryboard(
    notes.source,
    path,
    frames.isReady ? versions.shownRevision : "",
    frames.ready?.duration ?? 0,
  );
  const { isPlaying, seconds, isFresh } = player;
  const { isEditing, selected } = editing;
  // Receives the current values on each render, under the same key that `start` was read from.
  useRememberView(viewKey, { isEditing, seconds, isFresh, selected, isDrawerOpen });

  const { sign, add: addNote, remove: removeNote, retry: retryNote } = useNoteWriting(notes, author);
  const described = frames.ready?.sound;
  const duration = frames.ready?.duration ?? 0;
  // Kept while the described sound and the duration are the same, so that the sound isn't handed a
  // new design on each render.
  const design = useMemo(() => normalizeSoundDesign(described, duration), [described, duration]);
  const music = useMusicLevel(notes, design?.music?.level ?? 0, sign);
  // Silent while a rendered video is shown, so the two aren't heard together. The level from the
  // notes overrides the design's only during editing.
  const sound = usePieceSound({
    workspaceId,
    path,
    design,
    source: notes.source,
    revision: revisionId,
    player,
    isSilent: shownVideo !== undefined,
    musicLevel: isEditing ? music.shown : undefined,
  });
  const applying = useApplyNotes({
    piece: asked,
    notes,
    applying: shownNotes.applying,
    levelsKept: music.kept,
  });

  const rendering = useRenderWatching({
    video,
    player,
    versions,
    isElsewhere: isEditing || shownVideo !== undefined,
  });

  // Starting drops what is selected or drawn, except a selection of the music: its form stays open
  // while the piece plays.
  const play = (): void => {
    rendering.leave();
    editing.hover(undefined);
    if (isMusic(selected?.selection)) editing.setMoment(undefined);
    else editing.drop();
    player.play();
  };
  // Also closes the form of the selection, which belongs to the moment it was made at.
  const seek = (to: number): void => {
    rendering.leave();
    player.seek(to);
    editing.unselect();
  };
  // Undefined means the newest version. It also closes a shown video and leaves a watched render,
  // as either would stand in the way of the version.
  const showVersion = (version: MotionVersion | undefined): void => {
    player.pause();
    rendering.leave();
    setShownVideo(undefined);
    versions.choose(version?.number);
    const isNewest = !version || version === versions.newest;
    // Must be the same value that `onShow` gets. When it comes back as `openAt`, it then counts as
    // taken and the version isn't chosen a second time.
    setTaken(isNewest ? "" : version.revision);
    onShow(isNewest ? "" : version.revision);
  };

  // What others ask to see shows once it is known which versions there are.
  const [taken, setTaken] = useState("");
  // Sets state during the render, which React answers by rendering again at once. Taking `openAt`
  // first makes the condition false, so this can't loop. An empty or unknown revision finds no
  // version and chooses none.
  if (notes.isLoaded && openAt !== taken) {
    setTaken(openAt);
    setShownVideo(undefined);
    versions.choose(versions.versions.find(({ revision }) => revision === openAt)?.number);
  }
  // The frame can be pointed at only when the newest version is shown, stands still and is ready,
  // with no video over it and no region being drawn.
  const isPointing =
    isEditing && !isPlaying && !versions.chosen && !shownVideo && frames.isReady && !editing.isDrawing;
  // A preview is shown without being the player's time, so notes are matched against what is on
  // screen.
  const shownSeconds = player.preview ?? seconds;
  // While playing, no note is near. Otherwise a note at 2 seconds counts at 2.05 but not at 2.07.
  const notesHere = isPlaying
    ? []
    : shownNotes.current.filter(({ t }) => Math.abs(t - shownSeconds) < sameMomentSeconds);
  // Tracks the elements of the selection and of the notes at this moment; their places are kept in
  // `rects` when they come back as `motion/rect`.
  useTellPiece({
    frames,
    player,
    seconds: shownSeconds,
    isPointing,
    track: isPlaying
      ? []
      : [
          ...(selected?.selection.kind === "element" ? [selected.selection.el.id] : []),
          ...notesHere.flatMap((note) => (note.kind === "element" ? [note.el.id] : [])),
        ],
    box: selected?.selection.kind === "region" ? selected.selection.rect : undefined,
  });

  const isHeard = sound.has && isPlaying && !sound.muted;
  // Takes one message from a frame. Its parameters are untrusted in shape, so each is parsed or
  // checked for its type before use.
  const hear = (revision: string, method: string, params: Readonly<Record<string, JsonValue>>): void => {
    const before = frames.ready;
    // Each message is offered here first, whatever its revision; a returned piece means it was
    // about loading, and nothing further is done with it.
    const piece = frames.load(revision, method, params);
    if (piece) {
      const at = player.clock.at();
      // Read before the load, `before` holds the old scenes, which let the time move to the
      // matching moment when the scenes have shifted.
      const kept = before ? keptMoment(before.scenes, piece.scenes, at) : at;
      if (kept !== at) player.shift(kept);
      // A piece that hasn't been played or moved yet shows its poster moment: as the real time
      // during editing, otherwise as a mere preview.
      if (isFresh && !isPlaying) {
        if (isEditing) player.shift(posterSeconds(piece));
        else player.setPreview(posterSeconds(piece));
      }
      return;
    }
    // From here on only the frame in view counts, so a late message from another version can't
    // change the selection.
    if (revision !== versions.shownRevision) return;
    switch (method) {
      case "motion/hover":
        editing.hover(isPointing ? parseElement(params["el"]) : undefined);
        return;
      case "motion/rect": {
        const rect = parseRect(params["rect"]);
        const id = params["id"];
        // Adds to the latest state, as several of these may arrive before the next render. Longer
        // ids are dropped.
        if (rect && typeof id === "string" && id.length <= 128) setRects((all) => ({ ...all, [id]: rect }));
        return;
      }
      case "motion/inside": {
        const inside = parseInside(params);
        const current = selected?.selection;
        // The answer may be late: if the region has another rectangle by now, its elements belong
        // to the old one and are ignored.
        if (inside && current?.kind === "region" && isSameRect(inside.rect, current.rect))
          editing.reshape(current.rect, inside.ids);
        return;
      }
      case "motion/pick": {
        if (!isPointing) return;
        const el = parseElement(params["el"]);
        const { x, y } = params;
        // An element wins over the bare point; the point needs both coordinates as numbers.
        if (el) editing.select({ kind: "element", el }, seconds);
        else if (typeof x === "number" && typeof y === "number")
          editing.select({ kind: "pin", x, y }, seconds);
        return;
      }
      case "motion/key":
        // Keys pressed inside the frame reach nobody else.
        if (params["key"] === "m" && !params["meta"] && isHeard) sound.mute(true);
        return;
      default:
    }
  };

  return {
    ...asked,
    // Empty for a revision that isn't among the presented ones.
    repositoryOf: (revision: string): string =>
      presented.find((one) => one.revisionId === revision)?.repositoryId ?? "",
    author,
    notes,
    shownNotes,
    notesHere,
    versions,
    frames,
    player,
    editing,
    sessions,
    video,
    restore,
    storyboard,
    rects,
    music,
    sound,
    applying,
    shownVideo,
    isDrawerOpen,
    setDrawerOpen,
    openNoteId,
    isPointing,
    isWatching: rendering.isWatching,
    hear,
    play,
    seek,
    // Starts through `play` above and not the player's own, so that the selection and a watched
    // render are dealt with.
    toggle: () => (isPlaying ? player.pause() : play()),
    /** Goes on by frames, or by seconds. */
    step: (by: number): void => {
      player.pause();
      // Read after the pause, from the clock itself, so the step starts where the piece stopped.
      seek(player.clock.at() + by);
    },
    watchRender: rendering.watch,
    showVersion,
    // Undefined closes the video.
    showVideo: (render: FinishedRender | undefined): void => {
      player.pause();
      rendering.leave();
      setShownVideo(render);
    },
    edit: (): void => {
      player.pause();
      // Turns the previewed moment into the real time, so that notes are written about the picture
      // the person was looking at. It comes before the switch to the newest version, which is the
      // only one that can be edited.
      if (player.preview !== undefined) player.seek(player.preview);
      showVersion(undefined);
      editing.begin();
    },
    /** Keeps what was written about the selection. */
    submitNote: (text: string): void => {
      if (!selected) return;
      // The time is the one kept with the selection, not where the player stands now.
      addNote({ ...subjectOf(selected.selection), t: selected.seconds, text });
      editing.unselect();
    },
    addNote,
    removeNote,
    retryNote,
    // Pauses before it seeks to the note's moment, which also closes an open selection.
    openNote: ({ id, t }: ShownNote): void => {
      setOpenNoteId(id);
      player.pause();
      seek(t);
    },
    apply: (): void => {
      // Does nothing without pending notes, or while an earlier apply or a restore is under way.
      if (shownNotes.pending.length === 0 || applying.apply.isPending || restore.isPending) return;
      player.pause();
      applying.apply.mutate();
    },
  };
}

/**
 * Derived from the hook, so what it returns and what the views may use can't drift apart.
 */
export type MotionPiece = ReturnType<typeof useMotionPiece>;
