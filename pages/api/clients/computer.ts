/*
 * Calls the computer service over the shared transport, with plainNames wrapped around it for this
 * client.
 */
import { createClient } from "@connectrpc/connect";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { appTransport } from "../app-transport.ts";
import { plainNames } from "../plain-names.ts";

export const computerClient = createClient(ComputerService, plainNames(appTransport));
