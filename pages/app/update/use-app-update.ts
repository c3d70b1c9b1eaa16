import { useMutation, useMutationState } from "@tanstack/react-query";
import { useSyncExternalStore } from "react";
import { AppUpdatePhase, type AppUpdate } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { appUpdateClient } from "~/pages/api/clients/app-update.ts";
import { errorMessage, isPresentableMessage } from "~/pages/api/errors.ts";
import { currentAppUpdate, onAppUpdate } from "./app-update.ts";

/** One key for every screen that can start the install, so that each sees it running. */
const installKey = ["app-update", "install"] as const;

interface AppUpdateState {
  /** Nothing until the engine has told. */
  readonly update: AppUpdate | undefined;
  readonly phase: AppUpdatePhase | undefined;
  readonly installing: boolean;
  /** Why the last install failed, for people. */
  readonly failed: string | undefined;
  readonly install: () => void;
}

/** The app's own update, and how to install it. */
export function useAppUpdate(): AppUpdateState {
  const update = useSyncExternalStore(onAppUpdate, currentAppUpdate);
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
