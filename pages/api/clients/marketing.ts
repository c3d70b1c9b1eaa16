import { createClient } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-web";
import { MarketingService } from "~/packages/api/gen/zumo/marketing/v1/marketing_pb.ts";
import { isDesktopApp } from "~/pages/platform/surface.ts";
import { appTransport } from "../app-transport.ts";

/** Visitors of the website write to us without the app. Nothing else calls the service from a browser. */
const transport = isDesktopApp() ? appTransport : createConnectTransport({ baseUrl: "/api/" });

export const marketingClient = createClient(MarketingService, transport);
