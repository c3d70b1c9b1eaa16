/*
 * Shows a person's sign-ins as devices and ends one of them or all but the current one. Each
 * method takes the person from signedIn and touches that person's records alone. Both removals
 * replace state.signIns with a filtered array before they call cloud.changed, so the new list is
 * in place when the change is announced.
 */
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { type AuthService, ClientKind } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { signedIn } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";

const clientKinds = {
  browser: ClientKind.BROWSER,
  desktop: ClientKind.DESKTOP,
  ios: ClientKind.IOS,
  cli: ClientKind.CLI,
} as const;

type DeviceMethods = Pick<
  ServiceImpl<typeof AuthService>,
  "listDevices" | "signOutDevice" | "signOutOtherDevices"
>;

export function deviceMethods(cloud: Cloud): DeviceMethods {
  const { state } = cloud;
  return {
    listDevices(_, context) {
      const { person, signIn } = signedIn(cloud, context);
      // The current device is found by identity, so signedIn has to return the very record that is
      // in state.signIns.
      return {
        devices: state.signIns
          .filter((one) => one.personId === person.id)
          .map((one) => ({
            id: one.id,
            client: clientKinds[one.client],
            browser: one.browser,
            operatingSystem: one.operatingSystem,
            model: one.model,
            current: one === signIn,
            signedInAt: timestampFromMs(one.signedInAt),
            lastUsedAt: timestampFromMs(one.lastUsedAt),
          })),
      };
    },
    signOutDevice({ deviceId }, context) {
      const { person } = signedIn(cloud, context);
      // Another person's device gives the same NotFound as one that is gone.
      const device = state.signIns.find((one) => one.id === deviceId && one.personId === person.id);
      if (!device) throw refusal(Code.NotFound, "This device is signed out already.");
      state.signIns = state.signIns.filter((one) => one !== device);
      cloud.changed("sign-ins");
      return {};
    },
    signOutOtherDevices(_, context) {
      const { person, signIn } = signedIn(cloud, context);
      // Other people's sign-ins have to pass this filter too, since the array holds everybody's.
      state.signIns = state.signIns.filter((one) => one === signIn || one.personId !== person.id);
      cloud.changed("sign-ins");
      return {};
    },
  };
}
