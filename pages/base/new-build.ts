import { useQueryClient } from "@tanstack/react-query";
import { useRouter, type HistoryState } from "@tanstack/react-router";
import { useEffect } from "react";
import { buildEndpointUrl } from "~/pages/platform/media.ts";
import { isRecord } from "./records.ts";
import { sessionKeys } from "./storage-keys.ts";
import { writeStored } from "./storage.ts";

const checkGapMs = 10_000;
const checkTimeoutMs = 5000;

let running = "";
let reported = "";
let hasFailedToLoad = false;
let isChecking = false;
let checkedAt = 0;

/**
 * Turns the next fitting navigation into a load of the whole document once the service serves newer pages than
 * these, at most once per build in a window. Without a running build there is nothing to compare, so it rests.
 */
export function useNewBuildReload(runningBuild: string | undefined): void {
  const router = useRouter();
  const queries = useQueryClient();
  useEffect(() => {
    if (!runningBuild) return undefined;
    running = runningBuild;
    checkedAt = Date.now();
    const check = () => void checkBuild(false);
    const onVisible = () => {
      if (document.visibilityState === "visible") check();
    };
    const onLoadFailure = () => {
      hasFailedToLoad = true;
      void checkBuild(true);
    };
    window.addEventListener("focus", check);
    document.addEventListener("visibilitychange", onVisible);
    window.addEventListener("vite:preloadError", onLoadFailure);
    const unsubscribe = router.history.subscribe(check);
    const unblock = router.history.block({
      enableBeforeUnload: false,
      blockerFn: ({ action, currentLocation, nextLocation }) => {
        const isForward = action === "PUSH" || action === "REPLACE";
        const canReload =
          isForward &&
          nextLocation.pathname !== currentLocation.pathname &&
          !carriesState(nextLocation.state) &&
          queries.isMutating() === 0 &&
          isReloadWanted() &&
          canRecord();
        if (!canReload) return false;
        window.addEventListener("pagehide", () => record(reported || running), { once: true });
        void router.navigate({
          href: nextLocation.href,
          reloadDocument: true,
          replace: action === "REPLACE",
          ignoreBlocker: true,
        });
        return true;
      },
    });
    return () => {
      running = "";
      window.removeEventListener("focus", check);
      document.removeEventListener("visibilitychange", onVisible);
      window.removeEventListener("vite:preloadError", onLoadFailure);
      unsubscribe();
      unblock();
    };
  }, [runningBuild, router, queries]);
}

/** Loads the address with the newer pages, when there are any and it wasn't done before. */
export function reloadForNewBuild(address: string): boolean {
  if (!isNewerKnown() || !record(reported)) return false;
  window.location.assign(address);
  return true;
}

async function checkBuild(isForced: boolean): Promise<void> {
  const now = Date.now();
  if (isNewerKnown() || isChecking || (!isForced && now - checkedAt < checkGapMs)) return;
  isChecking = true;
  checkedAt = now;
  try {
    const signal = AbortSignal.timeout(checkTimeoutMs);
    const answer: unknown = await (await fetch(buildEndpointUrl(), { cache: "no-store", signal })).json();
    if (isRecord(answer) && typeof answer["build"] === "string") reported = answer["build"];
  } catch {
    // The next check may succeed.
  } finally {
    isChecking = false;
  }
}

function isNewerKnown(): boolean {
  return (
    !!running && !!reported && reported !== running && recorded() !== undefined && recorded() !== reported
  );
}

function isReloadWanted(): boolean {
  const isNewer = hasFailedToLoad || (!!reported && reported !== running);
  return isNewer && recorded() !== undefined && recorded() !== (reported || running);
}

/** Nothing when storage can't be read: then every build counts as already loaded. */
function recorded(): string | undefined {
  try {
    return sessionStorage.getItem(sessionKeys.reloadedFor) ?? "";
  } catch {
    return undefined;
  }
}

function record(build: string): boolean {
  return writeStored("session", sessionKeys.reloadedFor, build);
}

function canRecord(): boolean {
  const current = recorded();
  return current !== undefined && record(current);
}

/** The router's own members of a navigation's state don't count. */
function carriesState(state: HistoryState | undefined): boolean {
  return Object.entries(state ?? {}).some(
    ([key, value]) => value !== undefined && key !== "key" && !key.startsWith("__"),
  );
}
