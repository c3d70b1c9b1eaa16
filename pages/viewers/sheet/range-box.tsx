import { type KeyboardEvent, useState } from "react";
import { Input } from "~/pages/ui/input.tsx";

interface RangeBoxProps {
  /** What is selected. */
  readonly label: string;
  readonly disabled: boolean;
  /** Answers whether there is such a place. */
  readonly onGo: (text: string) => boolean;
}

/** Says which cells are selected, and leads to those that are typed. */
export function RangeBox({ label, disabled, onGo }: RangeBoxProps) {
  const [edit, setEdit] = useState<{ readonly text: string; readonly isRefused: boolean }>();
  const onKeyDown = (event: KeyboardEvent) => {
    // The space belongs to the text. A viewer around the box would play or close with it.
    if (event.key === " ") event.stopPropagation();
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    event.preventDefault();
    const text = edit?.text ?? label;
    setEdit(onGo(text) ? undefined : { text, isRefused: true });
  };
  return (
    <Input
      size="sm"
      aria-label="Cell or range"
      aria-invalid={edit?.isRefused}
      spellCheck={false}
      disabled={disabled}
      value={edit?.text ?? label}
      onFocus={({ target }) => target.select()}
      onChange={({ target }) => setEdit({ text: target.value, isRefused: false })}
      onBlur={() => setEdit(undefined)}
      onKeyDown={onKeyDown}
      className="w-28 shrink-0 tabular-nums"
    />
  );
}
