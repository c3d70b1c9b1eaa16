import { useMutation, useMutationState } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { AppUpdatePhase, type AppUpdate } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { appUpdateClient } from "~/pages/api/clients/app-update.ts";
import { errorMessage, isPresentableMessage } from "~/pages/api/errors.ts";
import { followAppUpdate } from "~/pages/api/follow-engine.ts";
import { isMacPlatform } from "~/pages/platform/media.ts";

/** One key for every screen that can start the install, so that each sees it running. */
const installKey = ["app-update", "install"] as const;

type AppUpdateState = {
  /** Nothing until the engine has told. */
  readonly update: AppUpdate | undefined;
  readonly phase: AppUpdatePhase | undefined;
  readonly installing: boolean;
  /** Why the last install failed, for people. */
  readonly failed: string | undefined;
  readonly install: () => void;
};

/** Follows the app's own update, which only the Mac's app has. */
export function useAppUpdate(): AppUpdateState {
  const [update, setUpdate] = useState<AppUpdate>();
  useEffect(() => {
    if (!isMacPlatform) return undefined;
    const following = new AbortController();
    void followAppUpdate(following.signal, setUpdate);
    return () => following.abort();
  }, []);
  const { mutate } = useMutation({
    mutationKey: installKey,
    mutationFn: () => appUpdateClient.installAppUpdate({}),
  });
  const latest = useMutationState({
    filters: { mutationKey: installKey },
    select: ({ state }) => state,
  }).at(-1);
  const installing = update?.phase === AppUpdatePhase.INSTALLING || latest?.status === "pending";
  return {
    update,
    phase: update?.phase,
    installing,
    failed: installing ? undefined : failureText(update?.error, latest?.error),
    install: () => mutate(),
  };
}

function failureText(reported: string | undefined, error: unknown): string | undefined {
  if (reported) return isPresentableMessage(reported) ? reported : "The update didn’t install. Try again.";
  return error ? errorMessage(error) : undefined;
}
