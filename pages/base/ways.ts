import { errorCode } from "~/packages/agreed/retry-after.ts";
import { WayKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isDesktopApp } from "~/pages/platform/surface.ts";

/** The screen on which a person can mend what stopped the agent. */
export interface Way {
  readonly label: string;
  readonly to: "/settings/organization/billing" | "/computers";
}

const billing = "/settings/organization/billing";

export const billingWay: Way = { label: "Billing", to: billing };
export const buyCreditsWay: Way = { label: "Buy credits", to: billing };
export const upgradeWay: Way = { label: "Upgrade", to: billing };
export const openComputersWay: Way = { label: "Open Computers", to: "/computers" };

export function connectMacWay(): Way {
  return { label: isDesktopApp() ? "Connect this Mac" : "Connect your Mac", to: "/computers" };
}

export function wayForErrorCode(error: unknown): Way | undefined {
  switch (errorCode(error)) {
    case "insufficient_funds":
      return buyCreditsWay;
    case "plan_required":
    case "storage_full":
      return billingWay;
    default:
      return undefined;
  }
}

/** The way that the service names; none for one that the app doesn't know. */
export function wayForActionKind(kind: WayKind): Way | undefined {
  switch (kind) {
    case WayKind.ADD_CREDIT:
      return buyCreditsWay;
    case WayKind.CHANGE_PLAN:
      return billingWay;
    case WayKind.CONNECT_MAC:
      return connectMacWay();
    case WayKind.OPEN_COMPUTERS:
      return openComputersWay;
    default:
      return undefined;
  }
}
