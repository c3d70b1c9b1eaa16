/*
 * A one-line form for a note at the video's present moment. The placeholder shows the time of the
 * playhead, and focus pauses the player, so the moment holds still while a person types. Only the
 * words go to onAdd, not the time, which the caller has to take from the player.
 */
import { type FormEvent, type Ref, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { Input } from "~/pages/ui/input.tsx";
import { noteTextLimit } from "../note-draft.ts";
import type { NotedVideo } from "./use-noted-video.ts";
import { usePlayheadSeconds } from "./use-playhead-seconds.ts";

interface MomentNoteFieldProps {
  readonly ref: Ref<HTMLInputElement>;
  readonly player: NotedVideo;
  readonly disabled: boolean;
  readonly onAdd: (text: string) => void;
}

/** Takes a note on the moment that a video is at. */
export function MomentNoteField({ ref, player, disabled, onAdd }: MomentNoteFieldProps) {
  const [text, setText] = useState("");
  const seconds = usePlayheadSeconds(player.playhead, player.isPlaying);
  // Text of nothing but white space counts as empty, both for the button and for submit.
  const words = text.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The dialog belongs to a message that is being written, which this must not send.
    event.stopPropagation();
    // The same condition that disables the button. The typed text stays in the field when nothing
    // is added.
    if (!words || disabled) return;
    onAdd(words);
    setText("");
  };
  return (
    <form onSubmit={submit} className="flex min-w-0 flex-1 items-center gap-1.5">
      <Input
        ref={ref}
        size="sm"
        aria-label="Note this moment"
        placeholder={`Add a note at ${formatNoteTime(seconds)}`}
        maxLength={noteTextLimit}
        value={text}
        disabled={disabled}
        onFocus={player.pause}
        onChange={({ currentTarget }) => setText(currentTarget.value)}
      />
      <Button type="submit" variant="secondary" size="sm" disabled={disabled || !words}>
        Add
      </Button>
    </form>
  );
}
