/*
 * Collects feedback in a form and sends it, with the chat's ID and device diagnostics if the
 * person ticks them. The form's state outlives a failed attempt and a dismissal, and is emptied
 * after a successful one. A request ID travels with the form and is renewed by each edit, which
 * ties a repeated attempt to the one before it. While a request is under way, the fields are
 * locked and the dialog can't be dismissed.
 */
import { useMutation } from "@tanstack/react-query";
import { type FormEvent, useId, useRef, useState } from "react";
import type { AppInfo } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { userClient } from "~/pages/api/clients/user.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { CheckRow } from "~/pages/ui/rows.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { deviceDiagnostics } from "./app-info.ts";

interface FeedbackDialogProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly info: AppInfo | undefined;
  /** The chat that was on screen; empty for none. */
  readonly chat: string;
}

interface Form {
  readonly text: string;
  readonly hasChat: boolean;
  readonly hasDiagnostics: boolean;
  /** New with every change, so that the service knows a repeat when it sees one. */
  readonly requestId: string;
}

/**
 * Applied as the field's maxLength, which counts UTF-16 code units, so an emoji may take two or
 * more. It limits the text as typed, before trimming.
 */
const longestText = 32_000;

/**
 * Both boxes start unticked, so nothing beyond the text is sent unless the person asks for it.
 */
function emptyForm(): Form {
  return { text: "", hasChat: false, hasDiagnostics: false, requestId: crypto.randomUUID() };
}

export function FeedbackDialog({ open, onOpenChange, info, chat }: FeedbackDialogProps) {
  const textField = useRef<HTMLTextAreaElement>(null);
  const detailId = useId();
  // The function itself is passed, not its result, so React calls it for the initial state and not
  // on every render.
  const [form, setForm] = useState(emptyForm);
  // Every edit must go through here to get a new requestId. Sending again after a failure without
  // an edit repeats the old ID; changing one letter first makes it a new request.
  const change = (part: Partial<Form>) =>
    setForm((current) => ({ ...current, ...part, requestId: crypto.randomUUID() }));
  const send = useMutation({
    // The form comes in as the mutation's variable, but chat and info are read from the props. A
    // ticked box whose info has gone missing sends empty diagnostics instead of failing.
    mutationFn: ({ text, hasChat, hasDiagnostics, requestId }: Form) =>
      userClient.submitFeedback({
        text: text.trim(),
        sessionId: hasChat ? chat : "",
        diagnostics: hasDiagnostics && info ? deviceDiagnostics(info, currentDisplay()) : {},
        requestId,
      }),
    onSuccess: () => {
      toast("Thanks for the feedback");
      // Emptied explicitly, because closing alone keeps the words; otherwise the next opening
      // could show feedback that has already been sent.
      setForm(emptyForm());
      onOpenChange(false);
    },
  });
  // Whoever opens it again, as after the sign-in that it asked for, finds their words, and not what failed then.
  const close = () => {
    // Resets the mutation, which clears its error, but leaves the form and its requestId alone.
    send.reset();
    onOpenChange(false);
  };
  // Trimmed just like the text that is sent, so spaces and line breaks alone don't count as
  // feedback.
  const isReady = form.text.trim() !== "";
  const submit = (event: FormEvent) => {
    // Without this, the browser would submit the form itself and load a page.
    event.preventDefault();
    // Checked here as well as on the button, so a submit that arrives by another way can't send an
    // empty text or a second request.
    if (isReady && !send.isPending) send.mutate(form);
  };
  return (
    <Dialog
      open={open}
      onOpenChange={(next) => {
        // A dismissal during sending is ignored, so an error still has a place to appear. Success
        // doesn't pass through here: it calls onOpenChange directly.
        if (!next && !send.isPending) close();
      }}
      title="Send Feedback"
      description="We value all feedback, whether it’s a bug, an idea or a question."
      initialFocus={textField}
    >
      <form className="grid gap-4" onSubmit={submit}>
        <Textarea
          ref={textField}
          aria-label="Feedback"
          placeholder="What happened? What did you expect?"
          maxLength={longestText}
          readOnly={send.isPending}
          value={form.text}
          onChange={(event) => change({ text: event.target.value })}
          className="max-h-80 min-h-32"
        />
        {(chat || info) && (
          <div className="-mx-2 grid gap-1">
            {chat && (
              <CheckRow
                checked={form.hasChat}
                disabled={send.isPending}
                onCheckedChange={(hasChat) => change({ hasChat })}
              >
                Include current conversation ID
              </CheckRow>
            )}
            {info && (
              <CheckRow
                twoLine
                checked={form.hasDiagnostics}
                disabled={send.isPending}
                onCheckedChange={(hasDiagnostics) => change({ hasDiagnostics })}
                aria-label="Include additional device diagnostics"
                aria-describedby={detailId}
              >
                <span>
                  Include additional device diagnostics
                  <span id={detailId} className="block text-meta">
                    Adds processor, memory, display, and app and macOS version details.
                  </span>
                </span>
              </CheckRow>
            )}
          </div>
        )}
        {send.error && <ErrorNotice variant="banner" error={send.error} />}
        <DialogFooter>
          <Button variant="secondary" disabled={send.isPending} onClick={close}>
            Cancel
          </Button>
          <Button type="submit" pending={send.isPending} disabled={!isReady}>
            Send Feedback
          </Button>
        </DialogFooter>
      </form>
    </Dialog>
  );
}

/**
 * Read at the moment of sending, so it describes the display the window is on then. Width and
 * height are in CSS pixels, and the ratio tells how many device pixels one of them spans.
 */
function currentDisplay() {
  return { width: screen.width, height: screen.height, pixelRatio: devicePixelRatio };
}
