/*
 * Takes batches of analytics events and keeps just the kind of each in the shared state, newest
 * last, dropping the oldest once 500 are held.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { AnalyticsService } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import type { Cloud } from "../cloud.ts";

const keptEvents = 500;

export function analyticsService(cloud: Cloud): ServiceImpl<typeof AnalyticsService> {
  return {
    track({ events }) {
      const kinds = events.map((event) => event.kind.case ?? "unknown");
      cloud.state.events = [...cloud.state.events, ...kinds].slice(-keptEvents);
      cloud.changed();
      return {};
    },
  };
}
