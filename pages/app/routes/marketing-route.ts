import { createRoute } from "@tanstack/react-router";
import type { ComponentType } from "react";
import { page } from "./page.ts";
import { RootRoute } from "./root-route.ts";

/** The frame of all public pages. It adds nothing to their addresses. */
export const MarketingRoute = createRoute({
  getParentRoute: () => RootRoute,
  id: "_marketing",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/site/frame/marketing-layout.tsx")).MarketingLayout,
  ),
});
