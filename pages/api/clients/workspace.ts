/*
 * Calls the workspace service over the shared transport, with plainNames wrapped around it for
 * this client.
 */
import { createClient } from "@connectrpc/connect";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { appTransport } from "../app-transport.ts";
import { plainNames } from "../plain-names.ts";

export const workspaceClient = createClient(WorkspaceService, plainNames(appTransport));
