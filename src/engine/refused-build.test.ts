import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { expect, test, vi } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { failureOf } from "~/stand-ins/cloud/testing/client.ts";
import { buildRefusals } from "./refused-build.ts";

test("a build refused as too old is noticed, by a call or in the middle of a stream", async () => {
  const refused = vi.fn<() => void>();
  const { interceptor, onRefused } = buildRefusals();
  onRefused(refused);
  let code = "app_update_required";
  const refuse = () => {
    throw new ConnectError("Update Zumo.", Code.FailedPrecondition, { "x-zumo-error-code": code });
  };
  const api = createRouterTransport(
    ({ service }) => {
      service(AuthService, { getSession: refuse });
      service(NotificationService, {
        async *watchInbox() {
          yield {};
          refuse();
        },
      });
    },
    { transport: { interceptors: [interceptor] } },
  );
  const call = () => failureOf(createClient(AuthService, api).getSession({}));
  expect(await call()).toMatchObject({ rawMessage: "Update Zumo." });
  expect(refused).toHaveBeenCalledTimes(1);
  const inbox = createClient(NotificationService, api).watchInbox({})[Symbol.asyncIterator]();
  await inbox.next();
  expect(refused).toHaveBeenCalledTimes(1);
  await failureOf(inbox.next());
  expect(refused).toHaveBeenCalledTimes(2);
  code = "maintenance";
  await call();
  expect(refused).toHaveBeenCalledTimes(2);
});
