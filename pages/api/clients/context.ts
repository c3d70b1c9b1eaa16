/*
 * Calls the context service over the transport that other clients share.
 */
import { createClient } from "@connectrpc/connect";
import { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { appTransport } from "../app-transport.ts";

export const contextClient = createClient(ContextService, appTransport);
