import { focusManager, notifyManager, onlineManager, QueryClientProvider } from "@tanstack/react-query";
import { HeadContent } from "@tanstack/react-router";
import { useEffect, useState } from "react";
import { isFinalError } from "~/pages/api/errors.ts";
import { getOutage, onAccountRestricted, subscribeOutage } from "~/pages/api/outage.ts";
import { onSession, sessionQuery } from "~/pages/api/queries.ts";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { followDisk } from "~/pages/base/kept-on-disk.ts";
import { noticePerson } from "~/pages/base/other-person.ts";
import { onEngineWake } from "~/pages/platform/adapter.ts";
import { toast, Toaster } from "~/pages/ui/toast.tsx";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { AppContent } from "./app-content.tsx";

const queryTries = 3;

/** What every page has around it, whatever its route: the query cache, tooltips and toasts. */
export function RootDocument() {
  const [queries] = useState(createQueryClient);
  useEffect(() => {
    const refreshSession = () => void queries.invalidateQueries({ queryKey: sessionQuery.queryKey });
    const subscriptions = [
      onEngineWake(refreshSession),
      onAccountRestricted(refreshSession),
      onSession(noticePerson),
      followDisk(tellOfDisk),
      subscribeOutage(() => {
        if (!getOutage()) void queries.invalidateQueries();
      }),
    ];
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [queries]);
  return (
    <>
      <HeadContent />
      <QueryClientProvider client={queries}>
        <TooltipProvider>
          <AppContent />
        </TooltipProvider>
      </QueryClientProvider>
      <Toaster />
    </>
  );
}

/** Shown once, and for as long as the disk refuses. */
function tellOfDisk(isRefusing: boolean): void {
  const id = "disk";
  if (isRefusing)
    toast.error("Zumo can’t keep what you’re writing.", {
      id,
      detail:
        "This Mac may be out of space. Make some room, or send what you’re writing before you close Zumo.",
    });
  else toast.close(id);
}

/** Calls never wait for the network: the engine makes them, and answers with the right error while there is none. */
function createQueryClient(): AppQueryClient {
  // The cache hears only of changes. It has to know how this document began, to notice when the network comes back.
  onlineManager.setOnline(navigator.onLine);
  focusManager.setEventListener(followReturns);
  // A screen that opens sees a change at once. Those around it have to hear of it before it is drawn, not after.
  notifyManager.setScheduler(queueMicrotask);
  return new AppQueryClient({
    defaultOptions: {
      queries: {
        networkMode: "always",
        refetchOnReconnect: true,
        retry: (failures, error) => failures < queryTries && !isFinalError(error),
      },
      mutations: { networkMode: "always" },
    },
  });
}

/** Who paid or joined in a browser beside this window comes back to it, though it was never hidden. */
function followReturns(tell: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let isAway = false;
  const leave = (): void => {
    // Whoever goes into a frame of the window is still there.
    isAway = !(document.activeElement instanceof HTMLIFrameElement);
  };
  window.addEventListener("blur", leave, { signal });
  window.addEventListener("focus", () => isAway && tell(), { signal });
  window.addEventListener("visibilitychange", () => tell(), { signal });
  return () => listening.abort();
}
