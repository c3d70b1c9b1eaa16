import { useQuery, useQueryClient } from "@tanstack/react-query";
import { createContext, use } from "react";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useRequest } from "~/pages/api/use-request.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { NotesIcon, ResetIcon } from "~/pages/ui/icons.tsx";
import { type MemoryChange, memoryChangeText } from "./memory-change.ts";

/** In which conversation the agent changed its memory. */
export const MemoryChangeContext = createContext({ workspaceId: "", sessionId: "" });

interface MemoryChangeLineProps {
  readonly callId: string;
  readonly change: MemoryChange;
}

/** What the agent remembered or forgot, with a way back for as long as nothing changed it again. */
export function MemoryChangeLine({ callId, change }: MemoryChangeLineProps) {
  const place = use(MemoryChangeContext);
  const cache = useQueryClient();
  const queryKey = queryKeys.memoryChanges(place.workspaceId, place.sessionId);
  const { data: listed } = useQuery({
    queryKey,
    queryFn: ({ signal }) => contextClient.listMemoryChanges(place, { signal }),
    select: ({ changes }) => changes.find((one) => one.callId === callId),
  });
  const undo = useRequest({
    about: ["undo-memory-change", callId],
    async send() {
      const answer = await contextClient.undoMemoryChange({ ...place, callId });
      await cache.invalidateQueries({ queryKey });
      return answer;
    },
  });
  const hasChangedSince = !!undo.answer?.change?.changedSince || !!listed?.changedSince;
  const isUndone = !hasChangedSince && (undo.isSuccess || !!listed?.undoneAt);
  const Icon = isUndone ? ResetIcon : NotesIcon;
  return (
    <div data-row={`r-${callId}`} className="flex gap-2 text-sm text-fg-tertiary">
      <Icon size={14} className="mx-px mt-[3px]" />
      <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
        <span className="min-w-0 wrap-anywhere">{memoryChangeText(change, isUndone)}</span>
        {hasChangedSince && <span role="status">This memory changed since, so it can’t be undone</span>}
        {!hasChangedSince && !isUndone && !undo.error && (
          <Button variant="link" size="body" disabled={undo.isPending} onClick={() => void undo.start()}>
            {undo.isPending ? "Undoing…" : "Undo"}
          </Button>
        )}
        {!!undo.error && <ErrorNotice error={undo.error} retry={undo.start} />}
      </div>
    </div>
  );
}
