import { InfoRow } from "~/pages/repositories/kinds/info-list.tsx";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { formatNanousd, sourcesText } from "~/pages/threads/words/work-words.ts";
import { Button } from "~/pages/ui/button.tsx";
import { formatCreditPrice } from "~/pages/ui/format.ts";
import { editSourceOf, partsOf, type TaskResult } from "./task-results.ts";

interface ResultFactsProps {
  readonly results: readonly TaskResult[];
  readonly result: TaskResult;
  /** The file isn't the one that was shown. */
  readonly isChanged: boolean;
  /** The copy of a 3D model that phones show in a room. */
  readonly roomCopy: string | undefined;
  readonly onSelect: (result: TaskResult) => void;
}

/** How a result was made, and what it cost. */
export function ResultFacts({ results, result, isChanged, roomCopy, onSelect }: ResultFactsProps) {
  const { details, px } = result;
  const source = editSourceOf(results, result);
  const parts = partsOf(results, result);
  const partsUsd = parts.reduce((sum, { part }) => sum + (part?.usd ?? 0), 0);
  const linkTo = (other: TaskResult, text: string) => (
    <Button key={other.key} variant="link" size="body" onClick={() => onSelect(other)}>
      {text}
    </Button>
  );
  return (
    <>
      {isChanged && <InfoRow label="Version" value="Updated since this turn" />}
      {details.length > 0 && <InfoRow label="Made with" value={details.join(" · ")} />}
      {px?.relation === "edit" && px.edited && (
        <InfoRow label="Edited from" value={source ? linkTo(source, source.name) : shownNameOf(px.edited)} />
      )}
      {px?.relation === "from" && (px.sources.length > 0 || px.sourceCount > 0) && (
        <InfoRow label="Made from" value={sourcesText(px)} />
      )}
      {px && px.costNanousd > 0n && <InfoRow label="Cost" value={formatNanousd(px.costNanousd)} />}
      {parts.length > 0 && (
        <InfoRow
          label="Joined from"
          value={
            <span className="flex flex-wrap justify-end gap-x-2">
              {parts.map((part) => linkTo(part, `Part ${part.part!.index}`))}
            </span>
          }
        />
      )}
      {partsUsd > 0 && <InfoRow label="Cost" value={formatCreditPrice(partsUsd)} />}
      {roomCopy && <InfoRow label="iPhone AR" value={shownNameOf(roomCopy)} />}
    </>
  );
}
