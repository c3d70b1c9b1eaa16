import { useRef, useState } from "react";
import type { MotionNote, NoteWish } from "../../data/notes-document.ts";
import type { NotesFile } from "../../data/use-motion-notes.ts";
import { tellPieceFailure } from "../motion-toast.ts";
import { askForLevel, levelWish, musicLevels } from "../music-level.ts";

/** How loud the music is, is to be, and is being tried. `current` is what the piece has. */
export function useMusicLevel(notes: NotesFile, current: number, sign: (wish: NoteWish) => MotionNote) {
  const { asked } = musicLevels(notes.document.notes, current);
  const [preview, setPreview] = useState<number>();
  const latest = useRef(asked);
  const writes = useRef(Promise.resolve());
  return {
    shown: preview ?? asked,
    move: setPreview,
    keep: (level: number, seconds: number): void => {
      latest.current = level;
      if (level === asked) {
        setPreview(undefined);
        return;
      }
      setPreview(level);
      const note = sign(levelWish(level, seconds));
      const write = async (): Promise<void> => {
        // Somebody who has moved on wants only the last of the levels.
        if (latest.current === level) await notes.change((document) => askForLevel(document, note, current));
      };
      writes.current = writes.current
        .then(write)
        .catch((error: unknown) => tellPieceFailure(error, "Couldn’t keep the note"))
        .then(() => setPreview((before) => (before === level ? undefined : before)));
    },
    kept: () => writes.current,
  };
}
