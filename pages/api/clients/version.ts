/*
 * Calls the version service of the zmfs package over the shared transport.
 */
import { createClient } from "@connectrpc/connect";
import { VersionService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { appTransport } from "../app-transport.ts";

export const versionClient = createClient(VersionService, appTransport);
