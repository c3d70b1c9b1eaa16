import { createClient } from "@connectrpc/connect";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { appTransport } from "../app-transport.ts";

export const organizationClient = createClient(OrganizationService, appTransport);
