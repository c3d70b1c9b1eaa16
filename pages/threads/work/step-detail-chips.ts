import type { StepDetail } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { formatDuration } from "~/pages/ui/format.ts";

/** What to tell of how something was made. A bare number only says something where its name is known. */
export function stepDetailChips(details: readonly Pick<StepDetail, "name" | "text">[]): readonly string[] {
  return details.flatMap(({ name, text: given }) => {
    const text = given.trim();
    const isNumber = /^\d+(?:\.\d+)?$/.test(text);
    if (isNumber && /^(?:fps|frame ?rate)$/i.test(name)) return `${text} fps`;
    if (isNumber && /^samples?$/i.test(name)) return `${text} samples`;
    if (/^(?:length|duration)$/i.test(name) && /^\d+(?:\.\d+)?\s*s?$/.test(text))
      return formatDuration(Number.parseFloat(text));
    return isNumber || !text ? [] : text;
  });
}
