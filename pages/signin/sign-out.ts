import { authClient } from "~/pages/api/clients/auth.ts";
import { clearOpenOrganization } from "~/pages/base/open-organization.ts";
import { resetAllShortcuts } from "~/pages/base/shortcuts/bindings.ts";
import { clearRememberedViews } from "~/pages/threads/tabs/remembered-views.ts";

/** Ends the session. What the person set on this device goes only once the service has agreed. */
export async function signOut(): Promise<void> {
  await authClient.signOut({});
  clearLocalState();
}

/** Forgets what the person set on this device. */
export function clearLocalState(): void {
  clearRememberedViews();
  resetAllShortcuts();
  clearOpenOrganization({ quietly: true });
}
