import { createClient } from "@connectrpc/connect";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { appTransport } from "../app-transport.ts";

export const sessionClient = createClient(SessionService, appTransport);
