import { useSearch } from "@tanstack/react-router";
import { use } from "react";
import { ComputerKind } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import type { View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { DraftedQuestionCard } from "~/pages/agent-work/asks/questions/drafted-question-card.tsx";
import { QuestionCard } from "~/pages/agent-work/asks/questions/question-card.tsx";
import type { Ask } from "~/pages/agent-work/asks/sheet/asks-sheet.tsx";
import { TaskWaitingForComputerCard } from "~/pages/agent-work/outcomes/task-waiting-for-computer-card.tsx";
import { groupBy } from "~/pages/base/group-by.ts";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { turnComputerName } from "~/pages/threads/model/turn-computer-name.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { askedFilesOpener } from "./asked-files.ts";
import type { Chat } from "./use-chat.ts";
import { useDraftedQuestion } from "./use-drafted-question.ts";

const ApprovalsCard = loadedLater(
  async () => (await import("~/pages/agent-work/asks/approvals/approvals-card.tsx")).ApprovalsCard,
);

const remote: number = ComputerKind.REMOTE;

interface DatedAsk extends Ask {
  /** Milliseconds since the epoch; 0 comes last. */
  readonly at: number;
}

/** All that the chat and its tasks wait for the person for, the oldest first. */
export function useThreadAsks(chat: Chat, onDone: () => void): readonly Ask[] {
  const { workspaceId, session, tree, name, waits, facts, thread, shown } = chat;
  const { sawInput } = thread;
  const view = shown ? thread.view : undefined;
  const { onOpen: onOpenFile, onOpenResult } = use(MessageFilesContext);
  const opening = { tasks: facts.tasks, sessionId: session.id, onOpenFile, onOpenResult };
  const draft = useDraftedQuestion(workspaceId, session.id, facts.calls);
  const askerOf = (sessionId: string) => {
    const linked = sessionId !== session.id;
    const who = linked ? tree.find(({ id }) => id === sessionId)?.title || "A task" : name;
    return { sessionId, who, linked };
  };
  const place = (ask: Omit<DatedAsk, "who" | "linked">): DatedAsk => ({ ...ask, ...askerOf(ask.sessionId) });

  const questions = (view?.questions ?? []).map((question) => {
    const { id, sessionId, createdAt } = question;
    const { who, linked } = askerOf(sessionId);
    const node = (
      <QuestionCard
        workspaceId={workspaceId}
        question={question}
        draftKey={chat.draftKey}
        from={linked ? who : ""}
        stage={sawInput.has(question.callId) ? "watched" : "asked"}
        inLog={!linked}
        onOpenFile={askedFilesOpener(opening, sessionId)}
        onDone={onDone}
      />
    );
    const draftKey = draftKeyOf(question.callId);
    return place({ key: id, draftKey, sessionId, at: timestampMs(createdAt), node });
  });
  const approvals = [...groupBy(view?.approvals ?? [], ({ sessionId }) => sessionId)].map(
    ([sessionId, group]) => {
      const newest = group.reduce((one, other) =>
        timestampMs(other.createdAt) > timestampMs(one.createdAt) ? other : one,
      );
      const { who, linked } = askerOf(sessionId);
      const asker = tree.find(({ id }) => id === sessionId);
      return place({
        key: `approve-${sessionId}`,
        latest: newest.id,
        sessionId,
        at: timestampMs(newest.createdAt),
        node: (
          <ApprovalsCard
            workspaceId={workspaceId}
            approvals={group}
            from={linked ? who : ""}
            on={asker && turnComputerName(asker)}
            remote={asker?.turn?.computer?.kind === remote}
            task={linked}
            onDone={onDone}
          />
        ),
      });
    },
  );
  const waiting = tree
    .filter(({ id }) => id !== session.id && waits.has(id))
    .map((task) => {
      const node = <TaskWaitingForComputerCard title={task.title || "Task"} task={task} />;
      return place({ key: `wait-${task.id}`, sessionId: task.id, at: 0, node });
    });
  const asks = [...questions, ...approvals, ...waiting].toSorted(
    (one, other) => (one.at || Infinity) - (other.at || Infinity) || 0,
  );
  if (!draft) return asks;
  const node = <DraftedQuestionCard workspaceId={workspaceId} sessionId={session.id} />;
  return [...asks, place({ key: draftKeyOf(draft), isDraft: true, sessionId: session.id, at: 0, node })];
}

function draftKeyOf(callId: string): string {
  return `draft-${callId}`;
}

/** The key of the ask to which a link has led: a question's own, or that of all that a session asks to allow. */
export function useLinkedAsk(view: Pick<View, "approvals"> | undefined): string | undefined {
  const { approval, question } = useSearch({ strict: false });
  const linked = view?.approvals.find(({ id }) => id === approval);
  return linked ? `approve-${linked.sessionId}` : question;
}
