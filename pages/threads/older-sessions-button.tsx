/*
 * Shows a button that loads earlier sessions, and an error when there is one. A click notes which
 * rows were listed, and once nothing more is left to load, an effect uses that note to move the
 * focus. Rows are read from the page by their data-session attribute, so the note holds ids and
 * not elements.
 */
import { useEffect, useRef } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { rowAfter } from "./background-tasks.ts";
import { useOlderSessions } from "./threads.ts";

/** Fetches the sessions before those listed. The last time, the focus goes on to what came. */
export function OlderSessionsButton({ workspaceId }: { readonly workspaceId: string }) {
  const { more, loading, error, load } = useOlderSessions(workspaceId);
  const before = useRef<ReadonlySet<string>>(undefined);
  useEffect(() => {
    // While more remain the button stays, so the focus moves only after the last load.
    if (loading || more || !before.current) return;
    const rows = listedRows();
    const next = rowAfter(before.current, [...rows.keys()]);
    before.current = undefined;
    rows.get(next ?? "")?.focus();
  }, [loading, more]);

  return (
    <>
      {error && (
        <ErrorNotice variant="banner" className="mt-4">
          {error}
        </ErrorNotice>
      )}
      {more && (
        <div className="mt-4 flex justify-center">
          <Button
            variant="secondary"
            size="sm"
            round
            pending={loading}
            onClick={({ currentTarget }) => {
              // If the button lacks the focus, nothing is noted and the effect leaves the focus
              // alone.
              const hasFocus = currentTarget.contains(document.activeElement);
              before.current = hasFocus ? new Set(listedRows().keys()) : undefined;
              load();
            }}
          >
            Show older tasks
          </Button>
        </div>
      )}
    </>
  );
}

function listedRows(): ReadonlyMap<string, HTMLElement> {
  const rows = document.querySelectorAll<HTMLElement>("[data-session]");
  return new Map([...rows].map((row) => [row.dataset["session"] ?? "", row]));
}
