/*
 * Lays out what can be changed about the bot besides its name: a palette of colours and a picker
 * for personalities, beneath a Done button. It keeps no state of its own. Personality and notes go
 * straight to the setters of `bot`, while a picked colour goes to the caller through `onPaint`.
 */
import type { Look, Personality } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { LookPalette } from "~/pages/ui/looks/look-palette.tsx";
import { type BotChoices, ownPersonality } from "./bot-choices.ts";
import { PersonalityPicker } from "./personality-picker.tsx";

interface BotDressingProps {
  readonly bot: BotChoices;
  /** Absent while they load. */
  readonly colors: readonly Look[] | undefined;
  /**
   * While this is empty the picker is left out, and the palette stands alone.
   */
  readonly personalities: readonly Personality[];
  /**
   * Gets the picked colour, as `bot.paint` isn't called here.
   */
  readonly onPaint: (color: string) => void;
  readonly onDone: () => void;
}

/** What a bot can be made of, besides its name. */
export function BotDressing({ bot, colors, personalities, onPaint, onDone }: BotDressingProps) {
  return (
    <div className="flex w-full animate-enter flex-col items-center gap-5">
      <Button round variant="secondary" onClick={onDone}>
        Done
      </Button>
      <div className="flex w-full max-sm:h-40">
        <LookPalette
          looks={colors}
          color={bot.color}
          onPick={onPaint}
          held={bot.personality === ownPersonality}
        />
      </div>
      {personalities.length > 0 && (
        <PersonalityPicker
          choices={personalities}
          value={bot.personality}
          onValueChange={bot.setPersonality}
          notes={bot.notes}
          onNotesChange={bot.setNotes}
        />
      )}
    </div>
  );
}
