import type { DescService } from "@bufbuild/protobuf";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { SignInService } from "~/packages/api/gen/zumo/desktop/v1/sign_in_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";

/** The services of the cloud API that pages may call through the engine. */
export const services: readonly DescService[] = [
  AuthService,
  SpaceService,
  OrganizationService,
  WorkspaceService,
  NotificationService,
];

/** The services that the engine answers itself; their calls never leave this computer. */
export const desktopServices: readonly DescService[] = [
  LocalComputerService,
  AppUpdateService,
  AppInfoService,
  SignInService,
];
