/*
 * Sends calls to the analytics service over the page's shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { AnalyticsService } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { appTransport } from "../app-transport.ts";

export const analyticsClient = createClient(AnalyticsService, appTransport);
