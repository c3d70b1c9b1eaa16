/*
 * Calls the wallet service, from the billing package, over the shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { WalletService } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { appTransport } from "../app-transport.ts";

export const walletClient = createClient(WalletService, appTransport);
