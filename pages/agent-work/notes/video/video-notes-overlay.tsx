/*
 * Lists the notes that concern the current time over the bottom of the picture. The playhead
 * drives it, and `isAbout` picks the notes; those on a frame are left out. It ignores the pointer,
 * so clicks reach what lies beneath.
 */
import type { NoteDraft } from "../note-draft.ts";
import { noteKindLabel } from "../note-kind.ts";
import { NoteNumberBadge } from "../note-number-badge.tsx";
import type { NotedVideo } from "./use-noted-video.ts";
import { usePlayheadSeconds } from "./use-playhead-seconds.ts";
import { isAbout } from "./video-times.ts";

interface VideoNotesOverlayProps {
  readonly player: NotedVideo;
  /**
   * The full list, because the index gives the number: the third note shows 3 even when it stands
   * alone.
   */
  readonly annotations: readonly NoteDraft[];
}

/** The notes on what plays right now, as subtitles are. */
export function VideoNotesOverlay({ player, annotations }: VideoNotesOverlayProps) {
  // Rounded while playing, so limits shift slightly: 11.46 s counts as 11.5, where a moment at 10
  // s ends.
  const seconds = usePlayheadSeconds(player.playhead, player.isPlaying);
  return (
    <ul className="pointer-events-none absolute inset-x-3 bottom-3 grid justify-items-center gap-1.5">
      {annotations.map(
        (note, index) =>
          isAbout(note, seconds) && (
            <li
              key={note.id}
              className="flex max-w-full items-center gap-2 rounded-2xl bg-media-scrim py-1.5 ps-1.5 pe-3.5 text-sm text-on-media"
            >
              <NoteNumberBadge n={index + 1} />
              <span className="shrink-0 text-xs opacity-70">{noteKindLabel(note).label}</span>
              <span className="line-clamp-2 min-w-0 wrap-anywhere">{note.text.trim()}</span>
            </li>
          ),
      )}
    </ul>
  );
}
