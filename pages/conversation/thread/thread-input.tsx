/*
 * Draws the foot of a conversation: the composer, and above it whatever stands in the way of
 * writing or is worth telling. A stream error that no status tells takes the whole place;
 * otherwise asks and send notices come first, then a page in the making, then the credits banner.
 * The composer reports its own notice upwards, and that report decides in turn whether the page
 * and the banner may show. What goes wrong arrives by two roads, the thread for its connection and
 * sending for actions, and a small notice component serves each of them.
 */
import { type RefObject, useState } from "react";
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type Ask, AsksSheet } from "~/pages/agent-work/asks/sheet/asks-sheet.tsx";
import { AskAdminStrip } from "~/pages/agent-work/blockers/ask-admin.tsx";
import { useAskForCredits } from "~/pages/agent-work/blockers/ask-for-credits.ts";
import { OutOfCreditsText } from "~/pages/agent-work/blockers/out-of-credits-text.tsx";
import { useBuyCreditsWay } from "~/pages/agent-work/blockers/use-buy-credits-way.ts";
import { buyCreditsWay, wayForErrorCode } from "~/pages/base/ways.ts";
import { BuildingPageChip } from "~/pages/agent-pages/panel/building-page-chip.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { ToastAnchor } from "~/pages/ui/toast.tsx";
import { CreditsBanner } from "../composer/credits-banner.tsx";
import type { ComposerNoticeReport } from "../composer/composer-notice.tsx";
import type { ComposerHandle } from "../composer/composer.tsx";
import type { NamedFile } from "../editor/mention-menu-items.ts";
import type { useThread } from "../live/thread.ts";
import { isTurnBusy } from "../live/model/turns.ts";
import type { useSending } from "../live/sending/use-sending.ts";
import { ThreadComposer } from "./thread-composer.tsx";
import type { useBuildingPage } from "./use-building-page.ts";
import { UndoNotice } from "./undo-notice.tsx";

interface ThreadInputProps {
  readonly workspaceId: string;
  readonly session: Session;
  readonly draftKey: string;
  readonly thread: ReturnType<typeof useThread>;
  readonly sending: ReturnType<typeof useSending>;
  /** The screen tells by itself that the connection is lost. */
  readonly hasStatus: boolean;
  readonly titleOf: (taskId: string) => string;
  readonly placeholder: string;
  readonly named: readonly NamedFile[];
  readonly asks: readonly Ask[];
  /** The agent is making a page that isn't on show. */
  readonly building: ReturnType<typeof useBuildingPage>;
  /** The key of the ask that a link has led to. */
  readonly linkedAsk: string | undefined;
  readonly list: RefObject<HTMLDivElement | null>;
  /**
   * Set on the box around the notices and the composer. ThreadView passes the input ref of
   * useThreadScroll here, so a BottomFollower holds this element and it has to be drawn from the
   * first commit on.
   */
  readonly area: RefObject<HTMLDivElement | null>;
  readonly composer: RefObject<ComposerHandle | null>;
}

/** The composer of a conversation, and the one notice that matters most above it. */
export function ThreadInput(props: ThreadInputProps) {
  const {
    workspaceId,
    session,
    draftKey,
    thread,
    sending,
    hasStatus,
    titleOf,
    placeholder,
    named,
    asks,
    building,
    linkedAsk,
    list,
    area,
    composer,
  } = props;
  // Undefined while the composer has nothing to report. It is kept here and not in the composer
  // because the chip and the banner, its siblings, depend on it.
  const [notice, setNotice] = useState<ComposerNoticeReport>();
  const { error, removed } = sending;
  // Takes in a message on its way as well as a running turn, and serves the credits banner. The
  // stop button asks for the turn alone, so a message in flight without a busy turn offers no
  // stop.
  const isBusy = isTurnBusy(session.turn) || sending.sending;
  // ThreadView turns hasStatus off for a rejected thread, so that error is told here even where a
  // status line takes care of lost connections.
  const hasStreamError = thread.error !== "" && !hasStatus;
  const covered = hasStreamError || !!error || !!removed;
  // Also decides what the composer hears as covered. One open ask makes this false and gives
  // "all"; free with a page in the making gives "standing"; free without one gives undefined.
  const isFree = !covered && asks.length === 0;
  // A notice that stands for long leaves its place to a page while that is being made.
  const shownBuilding = isFree && notice?.kind !== "failure" ? building : undefined;
  return (
    <div className="work-input">
      <div ref={area} className="relative">
        <ToastAnchor at="chat" className="z-3" />
        {hasStreamError ? (
          <StreamErrorNotice thread={thread} />
        ) : (
          <>
            <AsksSheet asks={asks} focus={linkedAsk} quiet={!!error || !!removed} list={list} />
            <div data-notices className="work-notices">
              {error && <SendErrorNotice error={error} />}
              {removed && (
                <UndoNotice
                  text={removed.text}
                  hidden={!!error}
                  failed={removed.failed}
                  stay={removed.busy || removed.failed}
                  busy={removed.busy}
                  onUndo={() => {
                    // The submission goes back before the focus moves, so the person lands in the
                    // composer with the undo already under way.
                    removed.putBackSubmission();
                    composer.current?.focus();
                  }}
                  onDismiss={() => removed.dismiss()}
                />
              )}
            </div>
            {shownBuilding && <BuildingPageChip title={shownBuilding.title} onOpen={shownBuilding.open} />}
            {isFree && !notice && !shownBuilding && <CreditsBanner workspaceId={workspaceId} busy={isBusy} />}
          </>
        )}
        <ThreadComposer
          draftKey={draftKey}
          onSubmit={(message) => sending.submitThreadMessage(message)}
          titleOf={titleOf}
          editorRef={composer}
          workspaceId={workspaceId}
          sessionId={session.id}
          placeholder={placeholder}
          named={named}
          label={sending.willQueue ? "Queue message" : "Send message"}
          busy={sending.busy}
          onStop={isTurnBusy(session.turn) ? () => sending.stopTurn() : undefined}
          stopping={sending.stopping}
          covered={isFree ? shownBuilding && "standing" : "all"}
          onNotice={(next) => {
            // Also called with undefined when the composer's notice goes, which lets the page or
            // the banner come back.
            setNotice(next);
            // A failure told by the composer takes the place of an older send error. Without this
            // the old error would keep covered true, and two failures would compete for the same
            // place. Other kinds of notice leave the error alone.
            if (next?.kind === "failure") sending.clearError();
          }}
          // Whoever opens a chat is about to write.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
        />
      </div>
    </div>
  );
}

function StreamErrorNotice({ thread }: Pick<ThreadInputProps, "thread">) {
  const { error, rejected, trying, reconnect } = thread;
  // A rejected thread gets its words without a Reconnect button; any other error can be tried
  // again through reconnect.
  if (rejected) return <ErrorNotice variant="notice">{error}</ErrorNotice>;
  return (
    <ErrorNotice variant="notice" retry={reconnect} retrying={trying} retryLabel="Reconnect">
      {error}
    </ErrorNotice>
  );
}

/** Why something could not be sent, stopped or changed, and what helps. */
function SendErrorNotice({ error }: { readonly error: Error }) {
  // The hooks below run for errors of all kinds, before the early returns, because React needs the
  // same hooks in the same order on each render.
  const given = wayForErrorCode(error);
  // Compared by identity, so wayForErrorCode has to hand back buyCreditsWay itself and not a copy
  // of it.
  const isOutOfCredits = given === buyCreditsWay;
  const way = useBuyCreditsWay(given);
  const credits = useAskForCredits(isOutOfCredits);
  // Keeps the error that was asked about, not a mere yes. A later failure is another Error object,
  // compares unequal, and brings the strip back without any reset.
  const [wasAsked, setWasAsked] = useState<Error>();
  if (isOutOfCredits && credits.asks) {
    // Once the admins know, the notice has done its work.
    if (wasAsked === error && !credits.asked) return null;
    return <AskAdminStrip credits={credits} onAsked={() => setWasAsked(error)} />;
  }
  // Reached by errors of other kinds, and also by missing credits when credits.asks is falsy; then
  // the credits text stands beside the way to buy them.
  return (
    <ErrorNotice variant="notice" error={error} way={way}>
      {isOutOfCredits ? <OutOfCreditsText /> : undefined}
    </ErrorNotice>
  );
}
