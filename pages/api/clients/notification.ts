/*
 * Calls the notification service over the one transport that the page's clients share.
 */
import { createClient } from "@connectrpc/connect";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { appTransport } from "../app-transport.ts";

export const notificationClient = createClient(NotificationService, appTransport);
