/*
 * Reaches the desktop's local computer service over the same transport as the API's services.
 */
import { createClient } from "@connectrpc/connect";
import { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { appTransport } from "../app-transport.ts";

export const localComputerClient = createClient(LocalComputerService, appTransport);
