import { describeStepFailure } from "~/pages/agent-work/blockers/step-failure.ts";
import { isRecord, listOf, numberOf, parseRecord, textOf } from "~/pages/base/records.ts";
import { baseName } from "~/pages/repositories/path-names.ts";
import { countOf } from "~/pages/ui/format.ts";

interface LibraryLine {
  readonly text: string;
  readonly failed: boolean;
  /** What the service said of the failure; may be empty. */
  readonly detail: string;
}

/** What became of files that were saved to the Library or removed from it; without a text, that goes on. */
export function libraryResultLine(save: boolean, text: string | undefined): LibraryLine {
  const place = `${save ? "to" : "from"} the Library`;
  const line = (words: string): LibraryLine => ({ text: words, failed: false, detail: "" });
  if (text === undefined) return line(`${save ? "Saving" : "Removing"} ${place}`);
  const result = parseRecord(text) ?? {};
  const counts = result["counts"];
  if (!isRecord(counts)) {
    const { why, unavailable, message } = describeStepFailure(text);
    const reason = unavailable ? "" : why;
    return {
      text: `Didn’t ${save ? "save" : "remove"} ${place}${reason && `: ${reason}`}`,
      failed: true,
      detail: unavailable || reason ? "" : message,
    };
  }
  const done = numberOf(counts[save ? "saved" : "removed"]);
  const failed = numberOf(counts["failed"]);
  if (done === 0) {
    return {
      text: `Couldn’t ${save ? "save" : "remove"} ${place}`,
      failed: true,
      detail: textOf(result["message"]),
    };
  }
  const verb = save ? "Saved" : "Removed";
  const noun = save ? "file" : "item";
  if (failed > 0) return line(`${verb} ${done} of ${done + failed} ${noun}s ${place}`);
  const name = done === 1 ? firstName(result[save ? "saved" : "removed"], save ? "to" : "path") : undefined;
  return line(`${verb} ${name ?? countOf(done, noun)} ${place}`);
}

function firstName(list: unknown, key: string): string | undefined {
  const [first] = listOf(list);
  return (isRecord(first) && baseName(textOf(first[key]))) || undefined;
}
