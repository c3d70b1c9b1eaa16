import type { AppUpdate } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { followAppUpdate } from "~/pages/api/follow-app-update.ts";
import { createListeners } from "~/pages/base/listeners.ts";
import { isMacPlatform } from "~/pages/platform/media.ts";

// The app's own update, which only the Mac's app has. The window follows it once, for all who read it.

let latest: AppUpdate | undefined;
let isFollowed = false;
const listeners = createListeners();

/** What is known now; nothing until the engine has told. */
export function currentAppUpdate(): AppUpdate | undefined {
  return latest;
}

export function onAppUpdate(listener: () => void): () => void {
  follow();
  return listeners.add(listener);
}

/** Settles once the engine has told, for whoever must know before they act. */
export async function firstAppUpdate(): Promise<AppUpdate | undefined> {
  if (latest || !isMacPlatform) return latest;
  return new Promise((resolve) => {
    const stop = onAppUpdate(() => {
      stop();
      resolve(latest);
    });
  });
}

function follow(): void {
  if (isFollowed || !isMacPlatform) return;
  isFollowed = true;
  void followAppUpdate(new AbortController().signal, (update) => {
    latest = update;
    listeners.tell();
  });
}
