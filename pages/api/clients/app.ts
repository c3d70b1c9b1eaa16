/*
 * Calls the app service over the page's shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { AppService } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { appTransport } from "../app-transport.ts";

export const appClient = createClient(AppService, appTransport);
