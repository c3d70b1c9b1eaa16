import { useState } from "react";
import {
  type ApprovalBudget,
  type Work,
  type WorkFile,
  WorkFileKind,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatCreditPrice, formatDuration } from "~/pages/ui/format.ts";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { AskCard, AskContextBlock, AskFootBar } from "../sheet/ask-card.tsx";
import { budgetText, raiseText, usdFromNanousd, workFileNoun } from "./approval-texts.ts";
import { DecideButtons } from "./decide-buttons.tsx";
import type { Decision } from "./use-decision.ts";
import { WorkItemPreview } from "./work-item-preview.tsx";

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
    <AskCard from={from} question={workQuestion(work)} enter={enter}>
      {budget && <AskContextBlock>{budgetText(budget)}</AskContextBlock>}
      <ul aria-label={`${noun[0]!.toUpperCase()}${noun.slice(1)}s and prices`} className="px-4 text-sm">
        {files.map((file, index) => (
          <li key={file.id || index} className="flex min-h-9 items-center gap-3 py-1">
            {hasPictures && isPreviewed && (
              <WorkItemPreview workspaceId={workspaceId} still={file.still} video={file.video} />
            )}
            <span className="min-w-0 flex-1 truncate">{file.title || `Part ${index + 1}`}</span>
            <span className="shrink-0 text-fg-secondary tabular-nums">
              {[
                file.seconds > 0 && formatDuration(file.seconds),
                !isEvenlyPriced && formatCreditPrice(usdFromNanousd(file.nanousd)),
              ]
                .filter(Boolean)
                .join(" · ")}
            </span>
          </li>
        ))}
        <li className="flex min-h-9 items-center gap-3 border-t border-line-subtle py-1 font-medium">
          <span>Total</span>
          <span className="min-w-0 flex-1 truncate font-normal text-fg-secondary tabular-nums">
            {totalFacts(files).join(" · ")}
          </span>
          <span className="shrink-0 tabular-nums">{formatCreditPrice(totalOf(work))}</span>
        </li>
      </ul>
      {error && (
        <div className="px-4">
          <ErrorNotice variant="banner">{error}</ErrorNotice>
        </div>
      )}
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
    </AskCard>
  );
}

function nounOf(files: readonly WorkFile[]): string {
  const kind = files[0]?.kind ?? WorkFileKind.UNSPECIFIED;
  return files.every((file) => file.kind === kind) ? workFileNoun(kind) : "item";
}

export function workQuestion({ title, files }: Pick<Work, "title" | "files">): string {
  const noun = nounOf(files);
  const count = `${files.length} ${noun}${files.length === 1 ? "" : "s"}`;
  const name = title.trim() || "this";
  if (noun === "part") return `Render ${name} in ${count}?`;
  const kinds = new Set(files.map(({ kind }) => kind));
  const only = kinds.size === 1 ? files[0]?.kind : undefined;
  const verb =
    only === WorkFileKind.CUTOUT ? "Cut out" : only === WorkFileKind.TRANSCRIPT ? "Transcribe" : "Make";
  return `${verb} ${count} for ${name}?`;
}

/** How the total comes about. */
export function totalFacts(files: readonly WorkFile[]): readonly string[] {
  const [first] = files;
  if (!first) return [];
  const isEvenlyPriced = files.every(({ nanousd }) => nanousd === first.nanousd);
  const seconds = files.reduce((sum, file) => sum + file.seconds, 0);
  const characters = files.reduce((sum, file) => sum + Number(file.characters), 0);
  const facts = [
    files.length > 1 && isEvenlyPriced
      ? `${files.length} × ${formatCreditPrice(usdFromNanousd(first.nanousd))}`
      : "",
    seconds > 0 ? formatDuration(seconds) : "",
    characters > 0 ? `${characters.toLocaleString("en-US")} characters` : "",
    first.modelName,
    first.resolution,
  ];
  return facts.filter(Boolean);
}

function totalOf({ price, files }: Work): number {
  return usdFromNanousd(price?.nanousd ?? files.reduce((sum, { nanousd }) => sum + nanousd, 0n));
}
