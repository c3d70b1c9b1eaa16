/*
 * A one-line form whose text lives in the shared draft, so it survives a reload. It hands over the
 * trimmed words and leaves clearing the draft to whoever takes the answer.
 */
import type { FormEvent } from "react";
import { SendButton } from "~/pages/ui/icon-button.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { useTypedAnswer } from "./typed-answer.ts";

interface TextAnswerProps {
  readonly label: string;
  readonly placeholder: string;
  readonly maxLength: number;
  readonly onSend: (text: string) => void;
}

/** An answer in the person's own words. */
export function InterviewTextAnswer({ label, placeholder, maxLength, onSend }: TextAnswerProps) {
  const [text, setText] = useTypedAnswer();
  // Three spaces trim to an empty string, which disables the button and keeps send from passing
  // anything on.
  const words = text.trim();
  const send = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew, which would
    // break off the interview.
    event.preventDefault();
    if (words) onSend(words);
  };
  return (
    <form className="flex items-center gap-2" onSubmit={send}>
      <Input
        aria-label={label}
        size="lg"
        shape="pill"
        placeholder={placeholder}
        maxLength={maxLength}
        // It came because the person wants to write.
        // oxlint-disable-next-line jsx-a11y/no-autofocus
        autoFocus
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <SendButton label="Send" arrow="right" size="lg" disabled={!words} />
    </form>
  );
}
