/*
 * Runs real clients through watchApiErrors over an in-memory router, to see which answers start,
 * change or end an outage and which ones tell the restriction listeners. A test sets the next
 * refusal with refuse or fail, makes a call, and then looks at getOutage or counts what the
 * listeners heard. The outage lives in the module and not in the transport, so each service clears
 * it when its test is over.
 */
import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { expect, onTestFinished, test } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { getOutage, onAccountRestricted, subscribeOutage, watchApiErrors } from "./outage.ts";

/** A service whose next answer is the given refusal, or a success. */
function service() {
  // The handlers read this at the time of the call, so a test can change the answer between two
  // calls of the same client.
  let refusal: ConnectError | undefined;
  const answer = () => {
    if (refusal) throw refusal;
    return {};
  };
  const transport = createRouterTransport((router) => {
    router.service(AuthService, { getSession: answer, signOut: answer });
    router.service(AppInfoService, { getAppInfo: answer });
    router.service(NotificationService, {
      // The first message always gets through, and a refusal breaks the stream only at the second.
      async *watchInbox() {
        yield {};
        yield answer();
      },
    });
  });
  const watched = watchApiErrors({ ...transport, start: () => undefined });
  const auth = createClient(AuthService, watched);
  // An outage belongs to the whole page, and would be there for the next test.
  onTestFinished(async () => {
    // The refusal has to go first, as only a call that succeeds clears the outage.
    refusal = undefined;
    await auth.signOut({});
  });
  return {
    auth,
    appInfo: createClient(AppInfoService, watched),
    inbox: createClient(NotificationService, watched),
    // The code is spread last, so headers can add a retry time but can't replace it.
    refuse: (errorCode: string, headers: Record<string, string> = {}): void => {
      refusal = new ConnectError("No.", Code.Unavailable, { ...headers, "x-zumo-error-code": errorCode });
    },
    fail: (error: ConnectError) => (refusal = error),
    recover: () => (refusal = undefined),
  };
}

test("an outage lasts from the refusal that tells of it to the next success of the API", async () => {
  const { auth, appInfo, refuse, recover } = service();
  const changes: unknown[] = [];
  onTestFinished(subscribeOutage(() => changes.push(getOutage())));

  // Both refusals name a retry time, yet neither counts as an outage.
  for (const errorCode of ["busy", "paused"]) {
    refuse(errorCode, { "retry-after": "3" });
    await expect(auth.signOut({})).rejects.toThrow("No.");
  }
  expect(getOutage()).toBeUndefined();

  refuse("maintenance");
  await expect(auth.signOut({})).rejects.toThrow("No.");
  // The same state again tells no listener, which is why "maintenance" stands only once in
  // changes.
  await expect(auth.signOut({})).rejects.toThrow("No.");
  refuse("", { "retry-after": "3" });
  await expect(auth.signOut({})).rejects.toThrow("No.");
  recover();
  // This success comes from a desktop service, so the outage stays until signOut succeeds.
  await appInfo.getAppInfo({});
  expect(getOutage()).toBe("unavailable");
  await auth.signOut({});
  expect(changes).toEqual(["maintenance", "unavailable", undefined]);
});

test("a stream clears an outage with its first message and reports what breaks it", async () => {
  const { auth, inbox, refuse } = service();
  refuse("app_update_required");
  await expect(auth.signOut({})).rejects.toThrow("No.");
  const states: unknown[] = [];
  const reading = (async () => {
    // The outage is cleared before the message is handed on, so the reader already sees undefined
    // here.
    for await (const _ of inbox.watchInbox({})) states.push(getOutage());
  })();
  await expect(reading).rejects.toThrow("No.");
  expect([...states, getOutage()]).toEqual([undefined, "app_update_required"]);
});

test.each([
  ["a restricted account", Code.Unavailable, { "x-zumo-error-code": "account_restricted" }, 1],
  ["a session that was ended elsewhere", Code.Unauthenticated, { "x-request-id": "1" }, 1],
  ["the page of a Wi-Fi that wants a login", Code.Unauthenticated, {}, 0],
])("of %s is told, but not by the session that says so itself", async (_, code, headers, times) => {
  const { auth, fail } = service();
  let told = 0;
  onTestFinished(onAccountRestricted(() => told++));
  fail(new ConnectError("No.", code, headers));
  // Both calls get the same refusal, and only the method differs: getSession must tell nobody,
  // while signOut tells as often as the row says.
  await expect(auth.getSession({})).rejects.toThrow("No.");
  expect(told).toBe(0);
  await expect(auth.signOut({})).rejects.toThrow("No.");
  expect(told).toBe(times);
});
