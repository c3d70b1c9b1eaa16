/*
 * Asks the desktop's app info service over the page's shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { appTransport } from "../app-transport.ts";

export const appInfoClient = createClient(AppInfoService, appTransport);
