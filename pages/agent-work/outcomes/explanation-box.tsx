import { useMutation } from "@tanstack/react-query";
import { type ReactNode, use, useState } from "react";
import { type Way, wayForErrorCode } from "~/pages/base/ways.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { StateRow } from "~/pages/ui/rows.tsx";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";
import { RunBlockerAction } from "../blockers/run-blocker-action.tsx";
import { useWayOut } from "../blockers/use-way-out.ts";

/** The task that can be told to try again. */
export interface AgainTarget {
  readonly workspaceId: string;
  readonly taskId: string;
}

interface ExplanationBoxProps {
  readonly what: string;
  readonly next?: string | undefined;
  readonly way?: Way | undefined;
  readonly again?: AgainTarget | undefined;
  readonly state?: TaskState;
  readonly children?: ReactNode;
}

/** Why a task fell short, and what the person can do. */
export function ExplanationBox({ what, next, way, again, state = "blocked", children }: ExplanationBoxProps) {
  return (
    <>
      <StateRow state={state}>
        <div>
          <p className="text-base leading-6">{what}</p>
          {next && <p className="text-sm text-fg-secondary">{next}</p>}
        </div>
        {(way ?? again) && (
          <div className="flex flex-wrap items-center gap-2">
            {way && <RunBlockerAction way={way} />}
            {again && <TryAgainButton {...again} secondary={way !== undefined} />}
          </div>
        )}
      </StateRow>
      {children}
    </>
  );
}

/** Sends the task on its way again. However often it is pressed, the service takes it as one message. */
function TryAgainButton({ workspaceId, taskId, secondary }: AgainTarget & { readonly secondary: boolean }) {
  const client = use(SessionClientContext);
  const [requestId] = useState(() => crypto.randomUUID());
  const send = useMutation({
    mutationFn: () => client.sendMessage({ workspaceId, sessionId: taskId, requestId, text: "Try again." }),
  });
  const { offer, dialog } = useWayOut(wayForErrorCode(send.error));
  return (
    <>
      <Button
        variant={secondary ? "secondary" : "primary"}
        size="xs"
        round
        pending={send.isPending}
        disabled={send.isSuccess}
        onClick={() => send.mutate()}
      >
        Try again
      </Button>
      {send.error && <ErrorNotice error={send.error} {...offer} className="basis-full" />}
      {dialog}
    </>
  );
}
