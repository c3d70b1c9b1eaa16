/*
 * Passes each app update on to the caller until the signal aborts. With no callbacks given, breaks
 * and a final refusal go untold, and a refusal simply ends the promise.
 */
import type { AppUpdate } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { appUpdateClient } from "./clients/app-update.ts";
import { followStream } from "./follow-stream.ts";
import { readStream } from "./read-stream.ts";

export function followAppUpdate(signal: AbortSignal, changed: (update: AppUpdate) => void): Promise<void> {
  return followStream(signal, {}, (attempt, heard) =>
    readStream(appUpdateClient.watchAppUpdate({}, { signal: attempt }), attempt, heard, ({ update }) => {
      // A message without an update is skipped.
      if (update) changed(update);
    }),
  );
}
