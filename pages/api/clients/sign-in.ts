/*
 * Reaches the desktop's sign-in service over the page's shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { SignInService } from "~/packages/api/gen/zumo/desktop/v1/sign_in_pb.ts";
import { appTransport } from "../app-transport.ts";

export const signInClient = createClient(SignInService, appTransport);
