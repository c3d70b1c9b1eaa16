import type { Look } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { botLooks, paintedLook } from "~/pages/base/look-media.ts";
import { useDraft } from "~/pages/threads/data/drafts.ts";
import { lookChoices, wornLook } from "~/pages/ui/looks/look-choices.ts";

export const defaultBotName = "Zumo";
export const longestNotes = 1000;

/** A personality in the person's own words. */
export const ownPersonality = "own";

export type BotChoices = ReturnType<typeof useBotChoices>;

/** What a newcomer chooses for their bot. The window keeps it until the set-up is complete. */
export function useBotChoices(userId: string, colors: readonly Look[]) {
  const key = `onboarding.${userId}`;
  const [name, setName] = useDraft(`${key}.name`);
  const [storedAvatar, setAvatar] = useDraft(`${key}.avatar`);
  const [color, setColor] = useDraft(`${key}.color`);
  const [storedLine, setLine] = useDraft(`${key}.line`);
  const [personality, setPersonality] = useDraft(`${key}.personality`);
  const [notes, setNotes] = useDraft(`${key}.notes`);
  const avatar = storedAvatar || botLooks[0]!.id;
  const line = storedLine.split(" ").filter(Boolean);

  const looks = lookChoices(line, colors);
  const selected = wornLook(looks, avatar, color);
  const chosenColor = avatar === paintedLook ? color : "";
  return {
    name,
    setName,
    /** What the bot is called, also before the person has said so. */
    botName: name.trim() || defaultBotName,
    looks,
    selected,
    look: looks[selected]!,
    color: chosenColor,
    choose: (index: number) => {
      const next = looks[index];
      if (!next) return;
      setAvatar(index < botLooks.length ? next.id : paintedLook);
      if (index >= botLooks.length) setColor(next.id);
    },
    /** Tells whether the colour is new, so that its look is still to be painted. */
    paint: (next: string): boolean => {
      setColor(next);
      setAvatar(paintedLook);
      if (line.includes(next)) return false;
      setLine([...line, next].join(" "));
      return true;
    },
    personality,
    setPersonality,
    notes,
    setNotes,
    /** As the service is told. */
    request: {
      agentName: name.trim() || defaultBotName,
      agentAvatar: avatar,
      agentColor: chosenColor,
      agentPersonality: personality === ownPersonality ? "" : personality,
      agentPersonalityNotes: personality === ownPersonality ? notes : "",
    },
  };
}
