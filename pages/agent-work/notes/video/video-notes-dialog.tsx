/*
 * Puts the player, its controls and the timeline into the notes dialog and turns gestures into
 * notes. A mark on the stage becomes a frame note, text in the field a moment, and a drag across a
 * lane a span. The player's `pausedAt` links the parts: it decides which notes lie on the visible
 * frame, whether another frame may be noted and on which side an opened note appears. Opening a
 * note on the timeline also seeks to it.
 */
import { useRef, useState } from "react";
import { AnnotationTrack } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { BackIcon, ForwardIcon, PauseIcon, PlayIcon } from "~/pages/ui/icons.tsx";
import { PlayerTime } from "~/pages/viewers/players/player-time.tsx";
import { AnnotationDetail, NoteKindHeading } from "../annotation-detail.tsx";
import { annotationStart, hasFramesLeft, inOrder, type NoteDraft, notesPerFileLimit } from "../note-draft.ts";
import { NotesDialog, type NotesDialogInputs } from "../notes-dialog.tsx";
import { useNotes } from "../use-notes.ts";
import { MomentNoteField } from "./moment-note-field.tsx";
import { canNoteFrames, useNotedVideo } from "./use-noted-video.ts";
import { VideoStage } from "./video-stage.tsx";
import { VideoTimeline } from "./video-timeline.tsx";
import { frameTimeText, isFrameNote, isOnFrame } from "./video-times.ts";

/** A player may show the frame before the one that it was sent to. */
const insideFrameSeconds = 0.001;

export function VideoNotesDialog(inputs: NotesDialogInputs) {
  const { name, path, annotations, otherFrames, onDone, workspaceId, repositoryId } = inputs;
  const editing = useNotes(annotations, onDone);
  // Stage and timeline number notes by their index in this list, so both must get the same one.
  const notes = inOrder(editing.notes);
  const { opened, add, open } = editing;
  const player = useNotedVideo(inputs);
  const { isReady, isPlaying, pausedAt, playhead, toggle } = player;
  // The time of the latest step, kept only for the screen reader output between the buttons.
  const [steppedTo, setSteppedTo] = useState<number>();
  // Uses the time that `step` returns, since the seek itself finishes later.
  const step = (frames: 1 | -1) => setSteppedTo(player.step(frames));
  const content = useRef<HTMLDivElement>(null);
  // Lets the shortcut below focus the field for a moment's text.
  const moment = useRef<HTMLInputElement>(null);
  useShortcuts("viewer", content, {
    "viewer.play": toggle,
    "viewer.frameBack": () => step(-1),
    "viewer.frameForward": () => step(1),
  });
  useShortcuts("videoAnnotations", content, { "videoAnnotations.moment": () => moment.current?.focus() });

  const isFull = notes.length >= notesPerFileLimit;
  // The first note that already sits on the frame in view; undefined while the video plays, as
  // `pausedAt` is then undefined.
  const ownFrame = notes.find((note) => isOnFrame(note, pausedAt));
  // A further note on a frame that has one uses up no new frame, so it stays possible when none
  // are left.
  const canAddFrame = ownFrame !== undefined || hasFramesLeft(notes, otherFrames);
  // The first reason that applies wins. A full list comes first because it rules out moments and
  // spans too, while the next two concern frames alone.
  const hint = isFull
    ? "A video takes up to 20 notes"
    : !canNoteFrames
      ? "Update your browser to note a frame; moments and spans work here"
      : !canAddFrame
        ? "A message can note up to 10 frames"
        : notes.length === 0
          ? "Pause on a frame, then click to pin a note or drag to box an area"
          : undefined;
  const goTo = (note: NoteDraft) => {
    // Until the video is ready its length is 0, and `seek` would clamp every target to the
    // beginning.
    if (!isReady) return;
    const start = annotationStart(note);
    // Frame times are floored to milliseconds and may lie just before their frame: one that begins
    // at 1.04167 s is kept as 1.041, and seeking there could show its predecessor. The added
    // millisecond gives 1.042, which is inside it.
    player.seek(isFrameNote(note) ? start + insideFrameSeconds : start);
    // Shows the note's marks without waiting for the seek. The frame callback later sets the
    // measured time, which may differ slightly; `isOnFrame` allows for just under 2 ms.
    if (isFrameNote(note)) player.setPausedAt(note.at);
  };
  return (
    <NotesDialog
      inputs={inputs}
      editing={editing}
      notes={notes}
      empty="Pause on a frame and click to pin a note or drag to box an area, drag across the Video or Audio lane to note a span, or type under the player to note the moment you’re on."
      renderDetail={(note) => <AnnotationDetail annotation={note} />}
      renderHeading={(note) => <NoteKindHeading annotation={note} />}
      takesImage={({ span }) => span?.track !== AnnotationTrack.AUDIO}
      side={opened && isOnFrame(opened, pausedAt) ? "right" : "top"}
      onReveal={goTo}
      content={content}
    >
      <div className="flex h-full flex-col">
        <VideoStage
          name={name}
          player={player}
          notes={notes}
          canDraw={isReady && !isFull && canAddFrame && canNoteFrames}
          hint={hint}
          onMark={(area) => {
            // Takes over the time of a note already on this frame, so that notes on one frame
            // share the same `at` instead of times a millisecond apart.
            const at = ownFrame?.at ?? player.frameAt();
            // Makes the stage treat this frame as the one standing still, so the new note's mark
            // is drawn on it.
            player.setPausedAt(at);
            add({ area, at });
          }}
          onOpen={open}
        />
        <div className="flex shrink-0 items-center gap-0.5 px-4 pb-2">
          <IconButton
            label={isPlaying ? "Pause" : "Play"}
            shortcut="viewer.play"
            disabled={!isReady}
            onClick={toggle}
          >
            {isPlaying ? <PauseIcon className="fill-current" /> : <PlayIcon className="fill-current" />}
          </IconButton>
          <output className="sr-only">{steppedTo !== undefined && frameTimeText(steppedTo)}</output>
          <IconButton
            label="Previous frame"
            shortcut="viewer.frameBack"
            disabled={!isReady}
            onClick={() => step(-1)}
          >
            <BackIcon />
          </IconButton>
          <IconButton
            label="Next frame"
            shortcut="viewer.frameForward"
            disabled={!isReady}
            onClick={() => step(1)}
          >
            <ForwardIcon />
          </IconButton>
          {playhead && <PlayerTime playhead={playhead} duration={player.length} format={formatNoteTime} />}
          <MomentNoteField
            ref={moment}
            player={player}
            disabled={!isReady || isFull}
            onAdd={(text) => add({ at: player.currentTime() }, text)}
          />
        </div>
        <VideoTimeline
          player={player}
          sound={{ workspaceId, repositoryId, path }}
          notes={notes}
          openedId={opened?.id}
          isFull={isFull}
          onSpan={(span) => add({ span })}
          onOpen={(note) => {
            goTo(note);
            open(note.id);
          }}
        />
      </div>
    </NotesDialog>
  );
}
