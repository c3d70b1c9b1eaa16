/*
 * Answers the app info call by joining two sources: facts handed over when the service is set up,
 * and what Node reports about the machine and its runtime at each call. A missing processor model
 * or runtime version becomes an empty string, and an empty build time is left out.
 */
import { availableParallelism, cpus, totalmem } from "node:os";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import type { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import type { EngineInit } from "~/src/shared/engine-messages.ts";

type AppFacts = Pick<EngineInit, "product" | "version" | "build" | "built" | "commit" | "os">;

/** Tells pages what this app and this computer are. */
export function appInfo(app: AppFacts): ServiceImpl<typeof AppInfoService> {
  return {
    getAppInfo: () => ({
      info: {
        name: app.product,
        version: app.version,
        build: app.build,
        built: app.built ? timestampFromDate(wholeSeconds(app.built)) : undefined,
        commit: app.commit,
        os: app.os,
        arch: process.arch,
        processor: cpus()[0]?.model ?? "",
        cores: availableParallelism(),
        memory: BigInt(totalmem()),
        framework: process.versions["electron"] ?? "",
        webEngine: process.versions["chrome"] ?? "",
      },
    }),
  };
}

function wholeSeconds(isoTime: string): Date {
  // Rounds down, never up: a time ending in 12.750 s becomes 12.000 s.
  return new Date(Math.floor(Date.parse(isoTime) / 1000) * 1000);
}
