/*
 * Calls the repository service, one of several in the zmfs package, over the shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { RepositoryService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { appTransport } from "../app-transport.ts";

export const repositoryClient = createClient(RepositoryService, appTransport);
