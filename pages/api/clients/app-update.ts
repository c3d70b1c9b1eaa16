/*
 * Reaches the desktop's app update service over the page's shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { appTransport } from "../app-transport.ts";

export const appUpdateClient = createClient(AppUpdateService, appTransport);
