/*
 * Calls the billing service over the transport that the page's clients share.
 */
import { createClient } from "@connectrpc/connect";
import { BillingService } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { appTransport } from "../app-transport.ts";

export const billingClient = createClient(BillingService, appTransport);
