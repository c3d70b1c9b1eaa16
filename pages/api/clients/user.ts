/*
 * Calls the user service over the page's shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { appTransport } from "../app-transport.ts";

export const userClient = createClient(UserService, appTransport);
