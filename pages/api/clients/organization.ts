/*
 * Calls the organization service over the shared transport, which plainNames wraps for this client
 * and not for others.
 */
import { createClient } from "@connectrpc/connect";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { appTransport } from "../app-transport.ts";
import { plainNames } from "../plain-names.ts";

export const organizationClient = createClient(OrganizationService, plainNames(appTransport));
