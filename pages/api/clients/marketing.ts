import { createClient } from "@connectrpc/connect";
import { MarketingService } from "~/packages/api/gen/zumo/marketing/v1/marketing_pb.ts";
import { appTransport } from "../app-transport.ts";

export const marketingClient = createClient(MarketingService, appTransport);
