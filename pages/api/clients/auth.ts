/*
 * Calls the auth service over the shared transport, which plainNames wraps for this client.
 */
import { createClient } from "@connectrpc/connect";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { appTransport } from "../app-transport.ts";
import { plainNames } from "../plain-names.ts";

export const authClient = createClient(AuthService, plainNames(appTransport));
