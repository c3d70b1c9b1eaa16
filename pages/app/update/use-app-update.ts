/*
 * Joins two sources into one state for the update screens: the snapshot that the app-update store
 * pushes, and the install request this hook sends itself. Either one can say that an install is
 * running or has failed, so both are weighed before the state leaves the hook. A caller that shows
 * text hands the whole state on to installText.
 */
import { useSyncExternalStore } from "react";
import { AppUpdatePhase, type AppUpdate } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { appUpdateClient } from "~/pages/api/clients/app-update.ts";
import { errorMessage, isPresentableMessage } from "~/pages/api/errors.ts";
import { useRequest } from "~/pages/api/use-request.ts";
import { currentAppUpdate, onAppUpdate } from "./app-update.ts";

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
  const request = useRequest({
    about: ["app-update", "install"],
    send: () => appUpdateClient.installAppUpdate({}),
  });
  // The pending request covers the time between the click and the INSTALLING phase. While either
  // holds, the earlier failure is hidden, so a new try starts without the old message.
  const installing = update?.phase === AppUpdatePhase.INSTALLING || request.isPending;
  return {
    update,
    phase: update?.phase,
    installing,
    failed: installing ? undefined : failureText(update?.error, request.error),
    install: () => void request.start(),
  };
}

/** What stands beside the button that installs a downloaded update. */
export function installText({ update, installing, failed }: AppUpdateState): string {
  // An empty note falls back to the fixed text too, which "??" would let through as a blank line.
  if (installing) return update?.note || "Getting ready to update…";
  return failed ?? `Zumo ${update?.version} is ready. Zumo restarts to install it.`;
}

function failureText(reported: string | undefined, error: unknown): string | undefined {
  // What the update itself reports wins over the request's own error.
  if (reported) return isPresentableMessage(reported) ? reported : "The update didn’t install. Try again.";
  return error ? errorMessage(error) : undefined;
}
