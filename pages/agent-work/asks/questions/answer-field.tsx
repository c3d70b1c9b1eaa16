import { type FormEvent, type ReactNode, use, useEffect, useRef } from "react";
import type { Question } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isFocusInUse, useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { MessageEditor, type MessageEditorHandle } from "~/pages/message-editor/message-editor.tsx";
import { useMentionMenu } from "~/pages/message-editor/use-mention-menu.tsx";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { answerTextLimit } from "~/pages/threads/log/answer-text.ts";
import { AskPlaceContext } from "../sheet/sheet-head.tsx";

interface AnswerFieldProps {
  readonly workspaceId: string;
  readonly question: Question;
  readonly answer: string;
  readonly onAnswerChange: (answer: string) => void;
  readonly onFocus: () => void;
  readonly onSubmit: () => void;
  readonly readOnly: boolean;
  /** Leads the field, as numbers lead the options. */
  readonly mark: ReactNode;
  /** Why the last answer didn't go through. */
  readonly failure: ReactNode;
  /** The buttons. */
  readonly children: ReactNode;
}

const noFiles = [] as const;

/** An answer in the person's own words. */
export function AnswerField(props: AnswerFieldProps) {
  const {
    workspaceId,
    question,
    answer,
    onAnswerChange,
    onFocus,
    onSubmit,
    readOnly,
    mark,
    failure,
    children,
  } = props;
  const place = use(AskPlaceContext);
  const form = useRef<HTMLFormElement>(null);
  const editor = useRef<MessageEditorHandle>(null);
  const mentions = useMentionMenu({
    workspaceId,
    sessionId: question.sessionId,
    repositoryId: useRepositoryId(workspaceId),
    named: noFiles,
    editor,
    box: form,
    closed: readOnly,
  });
  // The field loses the focus while an answer is on its way, and gets it back when that fails.
  const wasFocused = useRef(false);
  useEffect(() => {
    if (readOnly || !wasFocused.current) return;
    wasFocused.current = false;
    if (!isFocusInUse()) editor.current?.focus();
  }, [readOnly]);
  useShortcuts("answer", form, {
    "answer.cancel": () => {
      if (mentions.open) mentions.dismiss();
      // From the sheet, keys choose among the options again.
      else if (place.kind === "sheet") place.head.onFocus();
      else (document.activeElement as HTMLElement | null)?.blur();
    },
    "answer.send": {
      when: ({ target }) => target instanceof HTMLElement && target.isContentEditable,
      run: () => form.current?.requestSubmit(),
    },
  });
  return (
    <form
      ref={form}
      className="work-ask-other relative flex flex-wrap items-end justify-end gap-2 p-2"
      onSubmit={(event: FormEvent) => {
        event.preventDefault();
        if (readOnly) return;
        wasFocused.current = form.current?.contains(document.activeElement) ?? false;
        onSubmit();
      }}
    >
      {mentions.menu}
      {failure}
      <div role="presentation" className="flex min-w-40 flex-1 items-start gap-3 py-1.5" onFocus={onFocus}>
        {mark}
        <MessageEditor
          ref={editor}
          value={answer}
          onChange={onAnswerChange}
          label={`Answer to ${question.text}`}
          placeholder={question.options.length > 0 ? "Something else…" : "Your answer…"}
          limit={answerTextLimit}
          oneLine
          readOnly={readOnly}
          {...mentions.editor}
          className="max-h-32 min-w-0 flex-1 overflow-y-auto text-sm"
        />
      </div>
      {children}
    </form>
  );
}
