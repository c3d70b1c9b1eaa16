import { type ReactNode, use } from "react";
import { underOneId } from "~/pages/api/repeat.ts";
import { useRequest } from "~/pages/api/use-request.ts";
import { type Way, wayForErrorCode } from "~/pages/base/ways.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { StateRow } from "~/pages/ui/rows.tsx";
import type { TaskState } from "~/pages/ui/state-glyph.tsx";
import { RunBlockerAction } from "../blockers/run-blocker-action.tsx";
import { useWayOut } from "../blockers/use-way-out.ts";

/** The run after which a task can be told to try again. */
export interface AgainTarget {
  readonly workspaceId: string;
  readonly taskId: string;
  /** In milliseconds since the epoch. */
  readonly endedAt: number;
  /** The task has gone on since, so there is nothing to try again. */
  readonly isPast: boolean;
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

type TryAgainButtonProps = AgainTarget & { readonly secondary: boolean };

/** Sends the task on its way again, once after each run. */
function TryAgainButton({ workspaceId, taskId, endedAt, isPast, secondary }: TryAgainButtonProps) {
  const client = use(SessionClientContext);
  const run = `${taskId} ${endedAt}`;
  const send = useRequest({
    about: ["try-again", run],
    send: () =>
      underOneId(run, (requestId) =>
        client.sendMessage({ workspaceId, sessionId: taskId, requestId, text: "Try again." }),
      ),
  });
  const { offer, dialog } = useWayOut(wayForErrorCode(send.error));
  return (
    <>
      <Button
        variant={secondary ? "secondary" : "primary"}
        size="xs"
        pending={send.isPending}
        disabled={send.isSuccess || isPast}
        onClick={() => void send.start()}
      >
        Try again
      </Button>
      {send.error && <ErrorNotice error={send.error} {...offer} className="basis-full" />}
      {dialog}
    </>
  );
}
