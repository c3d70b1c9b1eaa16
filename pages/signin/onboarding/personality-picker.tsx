/*
 * Lets a person pick one of the offered personalities or describe one in their own words. The
 * parent holds both the picked value and the notes, and each press or keystroke goes up through a
 * callback and comes back as a prop. The text field is there only while the person's own words are
 * picked, and the summary of a ready-made choice is put in a status line for screen readers.
 */
import { useState } from "react";
import type { Personality } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { ChipGroup } from "~/pages/ui/chip.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Textarea } from "~/pages/ui/textarea.tsx";
import { longestNotes, ownPersonality } from "./bot-choices.ts";

interface PersonalityPickerProps {
  readonly choices: readonly Personality[];
  /** A personality's id, that of the person's own words, or nothing yet. */
  readonly value: string;
  readonly onValueChange: (value: string) => void;
  readonly notes: string;
  readonly onNotesChange: (notes: string) => void;
}

/**
 * The counter stays hidden at 899 characters and appears at 900, shortly before the limit matters.
 */
const countedFrom = 900;

/** How the bot speaks and behaves. */
export function PersonalityPicker(props: PersonalityPickerProps) {
  const { choices, value, onValueChange, notes, onNotesChange } = props;
  // Stays false when the picker opens with the person's own words already picked, so the text
  // field takes the focus only after a press on a chip.
  const [wasPicked, setPicked] = useState(false);
  const isOwn = value === ownPersonality;
  // An empty or unknown value shows the first choice as picked, without telling the parent: with
  // choices a and b and the value x, chip a is lit while the parent still holds x. Without choices
  // this is undefined, and no chip is lit.
  const chosen = isOwn ? undefined : (choices.find(({ id }) => id === value) ?? choices[0]);
  return (
    <section className="flex w-full flex-col items-center gap-3">
      <h2 className="text-row-title">Personality</h2>
      <ChipGroup
        aria-label="Personality"
        className="max-w-full flex-wrap justify-center"
        value={isOwn ? ownPersonality : (chosen?.id ?? "")}
        onValueChange={(next) => {
          setPicked(true);
          onValueChange(next);
        }}
        items={[
          ...choices.map(({ id, name }) => ({ value: id, label: name })),
          { value: ownPersonality, label: "Write your own" },
        ]}
      />
      {isOwn && (
        <div className="w-full max-w-120">
          <Textarea
            aria-label="Personality in your own words"
            placeholder="Dry humor, short answers, always tell me what you'd pick"
            maxLength={longestNotes}
            // The person has just asked to write it.
            // oxlint-disable-next-line jsx-a11y/no-autofocus
            autoFocus={wasPicked}
            className="max-h-32"
            value={notes}
            onChange={({ target }) => onNotesChange(target.value)}
          />
          {notes.length >= countedFrom && (
            <p className="text-end text-meta tabular-nums">
              {notes.length.toLocaleString()} / {longestNotes.toLocaleString()}
            </p>
          )}
        </div>
      )}
      <p role="status" className={cn("min-h-5 text-center text-sm text-fg-secondary", isOwn && "sr-only")}>
        {chosen?.summary}
      </p>
    </section>
  );
}
