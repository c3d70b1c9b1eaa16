/*
 * Shows the heading for the current step, and in the naming step also a form for the bot's name.
 * The text lives in `bot`, so it changes with each keystroke, and submitting only reports through
 * `onNamed` that a name is there.
 */
import type { FormEvent } from "react";
import { SendButton } from "~/pages/ui/icon-button.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { type BotChoices, defaultBotName } from "./bot-choices.ts";

interface BotHeadingProps {
  readonly isDressing: boolean;
  readonly bot: BotChoices;
  readonly onNamed: () => void;
}

/**
 * Limits what can be typed, in UTF-16 units, so that an emoji can count for two or more.
 */
const longestName = 40;

/** Says what there is to do for the bot, and takes its name. */
export function BotHeading({ isDressing, bot, onNamed }: BotHeadingProps) {
  const submit = (event: FormEvent) => {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    // A name of spaces counts as none, and the placeholder isn't taken for an answer.
    if (bot.name.trim()) onNamed();
  };
  if (isDressing) return <h1 className="animate-enter text-page-title">Customize your bot</h1>;
  return (
    <div className="flex w-full max-w-80 animate-enter flex-col items-center gap-5">
      <h1 className="text-page-title">Give your bot a name</h1>
      <form className="flex w-full items-center gap-2" onSubmit={submit}>
        <Input
          aria-label="Bot name"
          size="lg"
          shape="pill"
          placeholder={defaultBotName}
          maxLength={longestName}
          // Naming the bot is all there is to do here.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
          value={bot.name}
          onChange={({ target }) => bot.setName(target.value)}
        />
        <SendButton label="Continue" arrow="right" size="lg" disabled={!bot.name.trim()} />
      </form>
    </div>
  );
}
