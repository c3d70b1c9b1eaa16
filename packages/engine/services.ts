import type { DescService } from "@bufbuild/protobuf";
import { AnalyticsService } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { AppService } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { BillingService } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { WalletService } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { ConnectionService } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { ClipboardService } from "~/packages/api/gen/zumo/desktop/v1/clipboard_pb.ts";
import { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { SignInService } from "~/packages/api/gen/zumo/desktop/v1/sign_in_pb.ts";
import { MarketingService } from "~/packages/api/gen/zumo/marketing/v1/marketing_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import {
  EventService,
  FileService,
  RepositoryService,
  VersionService,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";

/** The services of the cloud API that pages may call through the engine. */
export const services: readonly DescService[] = [
  AnalyticsService,
  AppService,
  AuthService,
  MarketingService,
  SessionService,
  SpaceService,
  FileService,
  VersionService,
  RepositoryService,
  EventService,
  ContextService,
  ComputerService,
  ConnectionService,
  OrganizationService,
  UserService,
  WorkspaceService,
  WalletService,
  BillingService,
  NotificationService,
];

/** The services that the engine answers itself; their calls never leave this computer. */
export const desktopServices: readonly DescService[] = [
  LocalComputerService,
  AppUpdateService,
  AppInfoService,
  SignInService,
  ClipboardService,
];
