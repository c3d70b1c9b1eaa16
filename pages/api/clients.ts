/*
 * Gives the page its typed service clients, all built here over the one shared transport. Clients
 * from start-clients.ts are passed on, so that callers can import them from here too. Calls go
 * straight to the transport except for opening a file, whose answer has its address made absolute
 * first.
 */
import { createClient, type Client } from "@connectrpc/connect";
import { AppService } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { BillingService } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { WalletService } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { ConnectionService } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { ClipboardService } from "~/packages/api/gen/zumo/desktop/v1/clipboard_pb.ts";
import { MarketingService } from "~/packages/api/gen/zumo/marketing/v1/marketing_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import {
  EventService,
  FileService,
  RepositoryService,
  VersionService,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { apiUrl } from "~/pages/platform/media.ts";
import { appTransport } from "./app-transport.ts";

export {
  analyticsClient,
  appUpdateClient,
  appInfoClient,
  authClient,
  localComputerClient,
  organizationClient,
  signInClient,
  workspaceClient,
} from "./start-clients.ts";

export const appClient = createClient(AppService, appTransport);
export const marketingClient = createClient(MarketingService, appTransport);
export const sessionClient = createClient(SessionService, appTransport);
export const spaceClient = createClient(SpaceService, appTransport);
/**
 * The wrapper can be used above its declaration because function declarations are hoisted.
 */
export const fileClient = readableFrom(createClient(FileService, appTransport));
export const versionClient = createClient(VersionService, appTransport);
export const repositoryClient = createClient(RepositoryService, appTransport);
export const eventClient = createClient(EventService, appTransport);
export const connectionClient = createClient(ConnectionService, appTransport);
export const contextClient = createClient(ContextService, appTransport);
export const computerClient = createClient(ComputerService, appTransport);
export const userClient = createClient(UserService, appTransport);
export const walletClient = createClient(WalletService, appTransport);
export const billingClient = createClient(BillingService, appTransport);
export const notificationClient = createClient(NotificationService, appTransport);

// Served by the engine itself
export const clipboardClient = createClient(ClipboardService, appTransport);

/** Files are read by address, which may come relative to the API's origin instead of the page's. */
function readableFrom(client: Client<typeof FileService>): Client<typeof FileService> {
  // Copies the client's methods and then replaces one, so the override must come after the spread
  // or it would be overwritten.
  return {
    ...client,
    async openRead(request, options) {
      // The call goes to the wrapped client, and its errors reach the caller unchanged.
      const answer = await client.openRead(request, options);
      // An empty address is passed on as it is, since resolving it would yield the address of the
      // API itself and look like a file. Otherwise “/read/1” becomes that path on the API's
      // origin, while an absolute address keeps its own host. The answer is copied, not changed in
      // place.
      return answer.downloadUrl ? { ...answer, downloadUrl: apiUrl(answer.downloadUrl).href } : answer;
    },
  };
}
