/*
 * Reads addresses out of a free text as it is typed, and answers with those that are valid. The
 * button and the submit handler go by the same parsed list, so what can't be read as an address is
 * left out without a message.
 */
import { useQuery } from "@tanstack/react-query";
import type { FormEvent } from "react";
import { sessionQuery } from "~/pages/api/queries.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { parseInviteEmails } from "./invite-emails.ts";
import type { OnAnswer } from "./on-answer.ts";
import { useTypedAnswer } from "./typed-answer.ts";

interface InviteEmailsControlProps {
  readonly onAnswer: OnAnswer;
}

/** Asks for the addresses of those who are to be invited. */
export function InviteEmailsControl({ onAnswer }: InviteEmailsControlProps) {
  // Lower case is needed because the parser lowers only the text. Until the session is known this
  // is undefined, and no address is taken for the person's own.
  const { data: own } = useQuery({ ...sessionQuery, select: ({ user }) => user?.email.toLowerCase() });
  const [text, setText] = useTypedAnswer();
  const emails = parseInviteEmails(text, own);
  const invite = (event: FormEvent) => {
    event.preventDefault();
    // Two addresses send "2" as the answer, while the transcript names them and the list goes
    // along separately.
    if (emails.length) onAnswer(`Invite ${emails.join(", ")}`, String(emails.length), emails);
  };
  // Declining sends "0" with an empty list.
  return (
    <div className="flex flex-col items-start gap-2">
      <form className="relative w-full" onSubmit={invite}>
        <Input
          aria-label="Emails to invite"
          size="lg"
          shape="pill"
          placeholder="Emails, separated by commas"
          className="pe-24"
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <Button type="submit" size="sm" round className="absolute end-1.5 top-1.5" disabled={!emails.length}>
          Invite
        </Button>
      </form>
      <Button size="sm" round variant="ghost" onClick={() => onAnswer("Just me for now", "0", [])}>
        Just me for now
      </Button>
    </div>
  );
}
