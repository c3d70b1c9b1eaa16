import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, use, useEffect, useState } from "react";
import { anyErrorMessage } from "~/pages/api/errors.ts";
import { useChatRepositoryId, useRepositoryId } from "~/pages/conversation/live/data/repository-scope.tsx";
import { SessionClientContext } from "~/pages/conversation/live/session-client.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { AgentPagePanelContext } from "~/pages/conversation/live/tabs/panel-context.ts";
import { FrameFoot } from "./frame-foot.tsx";
import { FrameHeading } from "./frame-heading.tsx";
import { FrameSpinner } from "./frame-spinner.tsx";
import { OpenPage } from "./open-page.tsx";
import { agentPageTitle } from "~/pages/conversation/live/tabs/page-title.ts";
import { FrameRefusal } from "./frame-refusal.ts";
import { presentedRead } from "./presented-reads.ts";
import { serveCall } from "./serve-call.ts";
import type { AgentFrameProps, MotionHooks } from "./shown-page.ts";
import { uiDraftKey } from "./ui-drafts.ts";
import { type PageFailure, usePageText } from "./use-page-text.ts";

interface Confirmation {
  readonly text: string;
  readonly answer: (isConfirmed: boolean) => void;
}

/** A page with all that is said around it. */
export function FramedPage(props: AgentFrameProps) {
  const { workspaceId, sessionId, ui, shown, place = "inline", framed = false, onLoaded, motion } = props;
  const { html, parts, branchId, failure } = usePageText(props);
  const repository = { workspaceId, repoId: useRepositoryId(workspaceId) };
  const chatRepositoryId = useChatRepositoryId(workspaceId);
  // The composer takes along what a page of its chat has kept.
  const draftKey = chatRepositoryId && uiDraftKey(chatRepositoryId, ui);
  const cache = useQueryClient();
  const client = use(SessionClientContext);
  const panel = use(AgentPagePanelContext);
  const [status, tell] = useState("");
  const [isSent, setSent] = useState(false);
  const [isClosed, setClosed] = useState(false);
  const [confirmation, setConfirmation] = useState<Confirmation>();

  // Whoever waits for the page to show itself gets to see why it can't.
  const hasFailed = failure !== undefined && !parts;
  useEffect(() => {
    if (hasFailed) onLoaded?.();
  }, [hasFailed, onLoaded]);
  const missing = !hasFailed
    ? ""
    : failure.isGone
      ? "This version of the motion is no longer available."
      : "This motion couldn’t be shown. Reload to try again.";
  const onMissing = motion?.onMissing;
  useEffect(() => {
    if (missing) onMissing?.(missing);
  }, [missing, onMissing]);

  // In a panel there is nothing more to say, then.
  const isMissing = hasFailed && place === "panel";
  const title = agentPageTitle(ui, html);
  const isQuestion = shown.kind === "question";
  const questionId = isQuestion ? shown.questionId : undefined;
  const isLive = !isClosed && !isSent && (isQuestion ? questionId !== undefined : shown.live);
  const fallback = isQuestion ? shown.fallback : undefined;
  const settle = (isConfirmed: boolean): void => {
    confirmation?.answer(isConfirmed);
    setConfirmation(undefined);
  };
  const readsAt = motion && !motion.followed ? shown.revisionId : "";
  const serve: Serve = (call, signal) =>
    serveCall(
      {
        workspaceId,
        sessionId,
        ui,
        client,
        repository,
        cache,
        branchId,
        readsAt,
        draftKey,
        questionId: questionId ?? "",
        openFile: panel?.openFile,
        confirm: (text) => {
          if (motion) throw new FrameRefusal("a motion piece asks nothing");
          return new Promise((answer) => setConfirmation({ text, answer }));
        },
        done: () => {
          if (!isQuestion) return;
          setSent(true);
          if (call.method === "zumo.answer") shown.onDone?.();
        },
        tell,
      },
      call,
      signal,
    );
  const leave = (): void => {
    console.warn(`${title}: its frame left its page, so it was closed`);
    setClosed(true);
    tell("");
  };

  const frame = parts && (
    <OpenPage
      {...props}
      parts={parts}
      title={title}
      draftKey={draftKey}
      live={isLive}
      isAtHand={(path) =>
        readsAt !== "" && presentedRead(cache, { repository, revisionId: readsAt }, path) !== undefined
      }
      serve={motion ? tellingFailures(serve, motion) : serve}
      tell={tell}
      onLeft={leave}
    />
  );
  if (motion) return <div className="flex size-full flex-col">{!isClosed && frame}</div>;

  return (
    <section aria-label={title} className={place === "panel" ? "flex h-full flex-col" : "grid gap-2"}>
      {!framed && !isMissing && (
        <FrameHeading
          title={title}
          shown={shown}
          place={place}
          closed={isClosed}
          live={isLive}
          sent={isSent}
        />
      )}
      {isClosed ? (
        <>
          <ErrorNotice variant="banner" className={cn(framed && "mx-4")}>
            Zumo closed this UI because it tried to leave its sandbox.{fallback && " Answer here instead."}
          </ErrorNotice>
          {fallback}
        </>
      ) : hasFailed ? (
        <LoadFailure failure={failure} page={place === "panel"} framed={framed} fallback={fallback} />
      ) : frame ? (
        <div className={cn(place === "panel" ? "flex min-h-0 flex-1 flex-col" : framed && "px-4")}>
          {frame}
        </div>
      ) : (
        <FrameSpinner place={place} />
      )}
      {!isClosed && !isMissing && <FrameFoot {...props} live={isLive} status={status} />}
      <ConfirmDialog
        open={confirmation !== undefined}
        onOpenChange={(open) => !open && settle(false)}
        title={confirmation?.text ?? ""}
        action="OK"
        tone="primary"
        onConfirm={() => settle(true)}
      />
    </section>
  );
}

type Serve = Parameters<typeof OpenPage>[0]["serve"];

/** A piece that lacks a file goes on, so its player has to hear why. */
function tellingFailures(serve: Serve, { onFailed }: MotionHooks): Serve {
  return async (call, signal) => {
    try {
      return await serve(call, signal);
    } catch (error) {
      if (call.method === "zumo.read")
        onFailed(error instanceof FrameRefusal ? error.message : anyErrorMessage(error));
      throw error;
    }
  };
}

interface LoadFailureProps {
  readonly failure: PageFailure;
  /** It has the room of a whole page. */
  readonly page: boolean;
  readonly framed: boolean;
  readonly fallback: ReactNode;
}

function LoadFailure({ failure, page, framed, fallback }: LoadFailureProps) {
  const { text, retry, retrying } = failure;
  return (
    <>
      <ErrorNotice
        variant={page ? "page" : "banner"}
        className={cn(framed && "mx-4")}
        retry={retry}
        retrying={retrying}
      >
        {text}
        {fallback && " Answer here instead."}
      </ErrorNotice>
      {fallback}
    </>
  );
}
