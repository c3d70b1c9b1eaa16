import { createClient } from "@connectrpc/connect";
import { AnalyticsService } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { SignInService } from "~/packages/api/gen/zumo/desktop/v1/sign_in_pb.ts";
import { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { appTransport } from "./app-transport.ts";

/* What every page needs as it starts. The schemas of all other services come with the screens that call them. */
export const analyticsClient = createClient(AnalyticsService, appTransport);
export const appInfoClient = createClient(AppInfoService, appTransport);
export const appUpdateClient = createClient(AppUpdateService, appTransport);
export const authClient = createClient(AuthService, appTransport);
export const organizationClient = createClient(OrganizationService, appTransport);
export const workspaceClient = createClient(WorkspaceService, appTransport);
export const signInClient = createClient(SignInService, appTransport);
export const localComputerClient = createClient(LocalComputerService, appTransport);
