/*
 * Calls the space service over the shared transport, which plainNames wraps for this client.
 */
import { createClient } from "@connectrpc/connect";
import { SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { appTransport } from "../app-transport.ts";
import { plainNames } from "../plain-names.ts";

export const spaceClient = createClient(SpaceService, plainNames(appTransport));
