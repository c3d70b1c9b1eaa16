/*
 * Calls the connection service over the transport that other clients share.
 */
import { createClient } from "@connectrpc/connect";
import { ConnectionService } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { appTransport } from "../app-transport.ts";

export const connectionClient = createClient(ConnectionService, appTransport);
