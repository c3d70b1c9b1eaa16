import { type ReactNode, type Ref, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { SendButton } from "~/pages/ui/icon-button.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";

interface NoteTextFormProps {
  readonly label: string;
  readonly placeholder: string;
  readonly rows: number;
  readonly field?: Ref<HTMLTextAreaElement>;
  readonly onSubmit: (text: string) => void;
  /** Stands between the words and the button. */
  readonly children?: ReactNode;
}

/** Where a note is written. It can't be empty. */
export function NoteTextForm({ label, placeholder, rows, field, onSubmit, children }: NoteTextFormProps) {
  const form = useRef<HTMLFormElement>(null);
  const [text, setText] = useState("");
  const submit = (): void => {
    if (!text.trim()) return;
    onSubmit(text.trim());
    setText("");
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
          onChange={({ currentTarget }) => setText(currentTarget.value)}
          className="max-h-40 min-h-0 min-w-0 flex-1"
        />
        <SendButton label="Add note" shortcut="note.add" disabled={!text.trim()} className="mb-0.5" />
      </div>
      {children}
    </form>
  );
}
