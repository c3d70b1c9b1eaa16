import { useRef, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { Input } from "~/pages/ui/input.tsx";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import type { MomentPlacement } from "../../data/notes-document.ts";
import type { PieceFacts } from "../piece-signals.ts";
import { type Moment, parseNoteTime, placeMoment } from "../place-moment.ts";
import { type FormPlace, FormPopover } from "./form-popover.tsx";
import { NoteTextForm } from "./note-text-form.tsx";

interface MomentFormProps {
  readonly moment: Moment;
  readonly piece: Pick<PieceFacts, "scenes" | "duration">;
  readonly text: string;
  readonly isReturned: boolean;
  readonly place: FormPlace;
  readonly onChange: (moment: Moment) => void;
  readonly onText: (text: string) => void;
  readonly onSubmit: (placement: MomentPlacement) => void;
  readonly onClose: (isGivenUp: boolean) => void;
}

const modes = [
  { value: "insert", label: "Insert" },
  { value: "overlay", label: "Overlay" },
] as const;

const snapSeconds = 0.05;

export function MomentForm(props: MomentFormProps) {
  const { moment, piece, text, isReturned, place, onChange, onText, onSubmit, onClose } = props;
  const field = useRef<HTMLTextAreaElement>(null);
  const [time, setTime] = useState(() => formatNoteTime(moment.seconds));
  const { seconds, mode, exact } = moment;
  const placement = placeMoment(piece.scenes, piece.duration, moment);
  const between = placeMoment(piece.scenes, piece.duration, { ...moment, exact: false });
  const isSnapped = mode === "insert" && !placement.past && Math.abs(between.at - seconds) > snapSeconds;
  const change = (next: Partial<Moment>): void => {
    onChange({ ...moment, ...next });
    field.current?.focus();
  };
  return (
    <FormPopover
      label="Add at a moment"
      place={place}
      isReturned={isReturned}
      above
      field={field}
      onClose={onClose}
      head={
        <>
          <b className="shrink-0 font-medium">Add at</b>
          <Input
            aria-label="Time"
            inputMode="decimal"
            value={time}
            onChange={({ currentTarget: { value } }) => {
              setTime(value);
              const to = parseNoteTime(value);
              if (to !== undefined) onChange({ ...moment, seconds: to });
            }}
            className="h-7 w-16 px-2 text-center tabular-nums"
          />
          <SegmentedControl
            aria-label="Add as"
            size="sm"
            value={mode}
            items={modes}
            onValueChange={(next) => change({ mode: next })}
          />
        </>
      }
    >
      <NoteTextForm
        label="What to add"
        placeholder="What should go here?"
        rows={2}
        text={text}
        field={field}
        onText={onText}
        onSubmit={() => onSubmit(placement)}
      >
        <p className="text-meta">
          {placement.where}
          {isSnapped && (
            <>
              {" · "}
              <Button variant="link" onClick={() => change({ exact: !exact })}>
                {exact ? "Between scenes instead" : `Exactly at ${formatNoteTime(seconds)}`}
              </Button>
            </>
          )}
        </p>
      </NoteTextForm>
    </FormPopover>
  );
}
