import { useState } from "react";
import { type ApprovalBudget, type Work } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { formatNanousd } from "~/pages/threads/words/work-words.ts";
import { ExactText } from "~/pages/ui/exact-text.tsx";
import { formatDuration } from "~/pages/ui/format.ts";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { AskContextBlock, AskFailure, AskFootBar } from "../sheet/ask-card.tsx";
import { ConsentCard } from "./consent-card.tsx";
import { DecideButtons } from "./decide-buttons.tsx";
import type { Decision } from "./use-decision.ts";
import { WorkItemPreview } from "./work-item-preview.tsx";
import { budgetText, nounOf, raiseText, totalFacts, totalOf, workQuestion } from "./work-texts.ts";

interface WorkApprovalCardProps {
  readonly workspaceId: string;
  readonly from: string;
  readonly enter: boolean;
  readonly work: Work;
  readonly budget: ApprovalBudget | undefined;
  readonly error: string | undefined;
  readonly decision: Decision;
}

/** What would be made, and what each part of it costs. */
export function WorkApprovalCard(props: WorkApprovalCardProps) {
  const { workspaceId, from, enter, work, budget, error, decision } = props;
  const { files } = work;
  const hasPictures = files.some(({ still, video }) => still || video);
  const [isPreviewed, setPreviewed] = useState(true);
  const raise = budget && budget.raiseNanousd > 0n ? budget : undefined;
  const isEvenlyPriced = files.every(({ nanousd }) => nanousd === files[0]?.nanousd);
  const noun = nounOf(files);
  return (
    <ConsentCard from={from} question={workQuestion(work)} enter={enter}>
      {budget && <AskContextBlock>{budgetText(budget)}</AskContextBlock>}
      <ul aria-label={`${noun[0]!.toUpperCase()}${noun.slice(1)}s and prices`} className="px-4 text-sm">
        {files.map((file, index) => (
          <li key={file.id || index} className="flex min-h-9 items-center gap-3 py-1">
            {hasPictures && isPreviewed && (
              <WorkItemPreview workspaceId={workspaceId} still={file.still} video={file.video} />
            )}
            <span className="min-w-0 flex-1 truncate">
              <ExactText>{file.title || `Part ${index + 1}`}</ExactText>
            </span>
            <span className="shrink-0 text-fg-secondary tabular-nums">
              {[
                file.seconds > 0 && formatDuration(file.seconds),
                !isEvenlyPriced && formatNanousd(file.nanousd),
              ]
                .filter(Boolean)
                .join(" · ")}
            </span>
          </li>
        ))}
        <li className="flex min-h-9 items-center gap-3 border-t border-line-subtle py-1 font-medium">
          <span>Total</span>
          <span className="min-w-0 flex-1 truncate font-normal text-fg-secondary tabular-nums">
            <ExactText>{totalFacts(files).join(" · ")}</ExactText>
          </span>
          <span className="shrink-0 tabular-nums">{formatNanousd(totalOf(work))}</span>
        </li>
      </ul>
      <AskFailure>{error}</AskFailure>
      <AskFootBar>
        {hasPictures && (
          <div className="me-auto">
            <ShowMore open={isPreviewed} onOpenChange={setPreviewed}>
              Previews
            </ShowMore>
          </div>
        )}
        <DecideButtons
          deciding={decision.deciding}
          onDecide={decision.decide}
          {...(raise && { deny: "Stop", approve: `Raise to ${raiseText(raise)}` })}
        />
      </AskFootBar>
    </ConsentCard>
  );
}
