/*
 * Reaches the desktop's clipboard service over the page's shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { ClipboardService } from "~/packages/api/gen/zumo/desktop/v1/clipboard_pb.ts";
import { appTransport } from "../app-transport.ts";

export const clipboardClient = createClient(ClipboardService, appTransport);
