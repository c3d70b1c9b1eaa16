import { basename, join } from "node:path";
import { app } from "electron";
import { packagedOrigin } from "~/packages/agreed/page-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import { runTool } from "~/src/shared/tools.ts";
import type { Configuration } from "./config.ts";
import { copySurfaces } from "./installation/copy-surfaces.ts";
import { refuseCopy } from "./installation/refuse-copy.ts";
import type { Launch } from "./manifest.ts";
import { ruleWebContents } from "./windows/web-contents.ts";

/** Runs instead of the app where it stands outside its place: no engine, no pages, no links. */
export async function refuse(
  home: string,
  launch: Launch,
  executable: string,
  log: Log,
  { api }: Configuration,
): Promise<void> {
  ruleWebContents({ log, api, origin: packagedOrigin });
  await refuseCopy({
    home,
    bundle: launch.bundle,
    program: basename(executable),
    mainLog: join(app.getPath("logs"), "main.log"),
    log,
    run: runTool,
    surfaces: copySurfaces(),
  });
}
