import type { ConnectRouter } from "@connectrpc/connect";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import type { Cloud } from "./cloud.ts";
import { deviceMethods } from "./services/devices.ts";
import { signInMethods } from "./services/sign-in.ts";

/**
 * Every service that this cloud answers. To add one: write `services/<area>.ts` with a function that takes
 * the cloud and gives the methods, add its records to `State`, and register it here. Methods left out are
 * answered "Unimplemented".
 */
export function registerServices(router: ConnectRouter, cloud: Cloud): void {
  router.service(AuthService, { ...signInMethods(cloud), ...deviceMethods(cloud) });
}
