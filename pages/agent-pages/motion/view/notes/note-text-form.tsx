import { type ReactNode, type Ref, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { SendButton } from "~/pages/ui/icon-button.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";

interface NoteTextFormProps {
  readonly label: string;
  readonly placeholder: string;
  readonly rows: 1 | 2;
  readonly text: string;
  readonly field?: Ref<HTMLTextAreaElement>;
  readonly onText: (text: string) => void;
  readonly onSubmit: () => void;
  /** Stands between the words and the button. */
  readonly children?: ReactNode;
}

/** Where a note is written. It can't be empty. */
export function NoteTextForm(props: NoteTextFormProps) {
  const { label, placeholder, rows, text, field, onText, onSubmit, children } = props;
  const form = useRef<HTMLFormElement>(null);
  const submit = (): void => {
    if (text.trim()) onSubmit();
  };
  useShortcuts("note", form, { "note.add": submit });
  return (
    <form
      ref={form}
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
      className="grid gap-2"
    >
      <div className="flex items-end gap-2">
        <Textarea
          ref={field}
          nested
          rows={rows}
          aria-label={label}
          placeholder={placeholder}
          value={text}
          onChange={({ currentTarget }) => onText(currentTarget.value)}
          // It grows with its words, and counts no rows.
          className={cn("max-h-40 min-w-0 flex-1", rows === 1 ? "min-h-0" : "min-h-[calc(2lh+1rem)]")}
        />
        <SendButton label="Add note" shortcut="note.add" disabled={!text.trim()} className="mb-0.5" />
      </div>
      {children}
    </form>
  );
}
