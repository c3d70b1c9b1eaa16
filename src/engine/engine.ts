import { createRouterTransport } from "@connectrpc/connect";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { serve, type PagePort } from "~/packages/engine/page-server.ts";
import { desktopServices, services } from "~/packages/engine/services.ts";
import { apiTransport, route } from "~/packages/engine/transport.ts";
import type { EngineInit } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import { appInfo } from "./app-info.ts";

/** What the main process's messages ask of a running engine. */
export interface Engine {
  connect(port: PagePort, page: number): void;
}

/** Builds every service of the engine; they begin their own work in the background. */
export function createEngine(init: EngineInit, log: Log): Engine {
  const api = apiTransport({ baseUrl: `${init.api}/api`, interceptors: [] });
  const desktop = createRouterTransport(({ service }) => {
    service(AppInfoService, appInfo(init));
  });
  const transport = route(api, desktop);

  return {
    connect: (port, page) => {
      void log("page:connected", { page });
      port.addEventListener("close", () => void log("page:closed", { page }));
      serve(port, transport, [...services, ...desktopServices]);
    },
  };
}
