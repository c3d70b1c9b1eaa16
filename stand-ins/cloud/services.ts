/*
 * Ties the generated service definitions to the functions that answer them, on one Connect router.
 * Each function is called once per registration and closes over the same `cloud`, so what one
 * service changes there the others see. Large services are put together from several groups of
 * methods, spread into one object. The router finds a method by its service's full name and its
 * own, so the order of the registrations doesn't matter, and two services may have methods of the
 * same name.
 */
import type { ConnectRouter } from "@connectrpc/connect";
import { AnalyticsService } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { AppService } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { BillingService } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { WalletService } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { ConnectionService } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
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
import type { Agent } from "./agent/agent.ts";
import type { Cloud } from "./cloud.ts";
import { analyticsService } from "./services/analytics.ts";
import { appService } from "./services/apps.ts";
import { askMethods } from "./services/asks.ts";
import { billingService } from "./services/billing.ts";
import { commandMethods } from "./services/commands.ts";
import { computerService } from "./services/computers.ts";
import { connectionService } from "./services/connections.ts";
import { contextMethods } from "./services/context.ts";
import { deviceMethods } from "./services/devices.ts";
import { entryMethods } from "./services/entries.ts";
import { fileService } from "./services/files.ts";
import { grantMethods } from "./services/grants.ts";
import { marketingService } from "./services/marketing.ts";
import { memberMethods } from "./services/members.ts";
import { memoryMethods } from "./services/memories.ts";
import { messageMethods } from "./services/messages.ts";
import { networkMethods } from "./services/network.ts";
import { notificationService } from "./services/notifications.ts";
import { onboardingMethods } from "./services/onboarding.ts";
import { organizationMethods } from "./services/organizations.ts";
import { providerKeyMethods } from "./services/provider-keys.ts";
import { eventService, repositoryService } from "./services/repositories.ts";
import { sessionMethods } from "./services/sessions.ts";
import { signInMethods } from "./services/sign-in.ts";
import { soundMethods } from "./services/sounds.ts";
import { spaceService } from "./services/spaces.ts";
import { storageMethods } from "./services/storage.ts";
import { userMethods } from "./services/users.ts";
import { versionService } from "./services/versions.ts";
import { walletService } from "./services/wallet.ts";
import { workspaceService } from "./services/workspaces.ts";

/**
 * Every service that this cloud answers. To add one: write `services/<area>.ts` with a function that takes
 * the cloud and gives the methods, add its records to `State`, and register it here. Methods left out are
 * answered "Unimplemented".
 */
export function registerServices(router: ConnectRouter, cloud: Cloud, agent: Agent): void {
  router.service(AnalyticsService, analyticsService(cloud));
  router.service(AppService, appService(cloud));
  // The groups must not share a method name: a later spread silently replaces what an earlier one
  // gave. A misspelled name isn't caught here either, since TypeScript doesn't report surplus
  // properties that come from a spread; the real method would then count as left out.
  router.service(AuthService, {
    ...signInMethods(cloud),
    ...deviceMethods(cloud),
    ...grantMethods(cloud),
  });
  router.service(MarketingService, marketingService(cloud));
  router.service(FileService, fileService(cloud));
  router.service(VersionService, versionService(cloud));
  // This service and the next come from one module but are separate definitions, so each needs its
  // own registration.
  router.service(RepositoryService, repositoryService(cloud));
  router.service(EventService, eventService(cloud));
  router.service(ContextService, { ...contextMethods(cloud), ...memoryMethods(cloud) });
  router.service(ComputerService, computerService(cloud));
  router.service(ConnectionService, connectionService(cloud));
  // A spread copies only an object's own properties, so each group has to be a plain object;
  // methods on a class's prototype would be lost.
  router.service(OrganizationService, {
    ...organizationMethods(cloud),
    ...memberMethods(cloud),
    ...networkMethods(cloud),
    ...providerKeyMethods(cloud),
    ...storageMethods(cloud),
  });
  // Only the message methods are given the agent. The other groups get nothing but the cloud, so
  // whatever they have to do with the agent's work has to go through that.
  router.service(SessionService, {
    ...sessionMethods(cloud),
    ...entryMethods(cloud),
    ...messageMethods(cloud, agent),
    ...askMethods(cloud),
    ...commandMethods(cloud),
    ...soundMethods(cloud),
  });
  router.service(SpaceService, spaceService(cloud));
  router.service(UserService, { ...userMethods(cloud), ...onboardingMethods(cloud) });
  router.service(WorkspaceService, workspaceService(cloud));
  // The wallet and billing definitions share a package, yet their names differ, so neither
  // registration replaces the other.
  router.service(WalletService, walletService(cloud));
  router.service(BillingService, billingService(cloud));
  router.service(NotificationService, notificationService(cloud));
}
