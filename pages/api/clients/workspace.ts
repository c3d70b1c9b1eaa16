import { createClient } from "@connectrpc/connect";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { appTransport } from "../app-transport.ts";

export const workspaceClient = createClient(WorkspaceService, appTransport);
