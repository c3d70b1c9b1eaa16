import type { Look } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { botLooks, paintedLook } from "~/pages/base/look-media.ts";
import { mediaUrl } from "~/pages/platform/media.ts";

/** A look to choose: one that is ready made, or one painted in a colour, which is then its id. */
export interface LookChoice {
  readonly id: string;
  readonly name: string;
  readonly clip?: string;
  readonly image: string;
}

/** The ready-made looks, and one for each colour that the bot was painted in. All have a backdrop. */
export function lookChoices(painted: readonly string[], colors: readonly Look[] = []): readonly LookChoice[] {
  return [
    ...botLooks,
    ...painted.map((id) => ({
      id,
      name: colors.find((look) => look.color === id)?.name ?? "Custom",
      clip: mediaUrl(`/looks/${id.slice(1)}.mp4`),
      image: mediaUrl(`/looks/${id.slice(1)}.png`),
    })),
  ];
}

/** The index of the look that a bot wears; the first when there is no such look. */
export function wornLook(choices: readonly LookChoice[], avatar: string, color: string): number {
  const id = avatar === paintedLook ? color : avatar;
  return Math.max(
    0,
    choices.findIndex((choice) => choice.id === id),
  );
}

/** Where a choice stands in the row: ready-made looks from 0 on, painted ones on the other side of it. */
export function lookPosition(index: number): number {
  return index < botLooks.length ? index : botLooks.length - 1 - index;
}

/** The choice that many steps on from another, if there is one. */
export function neighbourLook(index: number, steps: number, count: number): number | undefined {
  const position = lookPosition(index) + steps;
  const next = position < 0 ? botLooks.length - 1 - position : position;
  const isThere = position < 0 ? next < count : next < Math.min(botLooks.length, count);
  return isThere ? next : undefined;
}
