import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { productOf } from "~/scripts/edition.ts";
import { makeBundle, sign, zumoSigner } from "~/stand-ins/mac/bundle.ts";

const root = join(import.meta.dirname, "..");

interface Packaged {
  readonly appId: string;
  readonly version: string;
  readonly build: string;
}

/** Packs the built app as a signed bundle, which starts the stand-ins for the framework and for macOS. */
export function packageApp(bundle: string, { appId, version, build }: Packaged): string {
  const program = `export STAND_IN_PROGRAM="$0"
exec "${root}/stand-ins/desktop/electron" "$@"`;
  const runtime = join(root, "stand-ins/mac/runtime");
  const daemon = `export ZMD_VERSION="${version}+${build}"
exec "${runtime}/MacOS/zmd" "$@"`;
  const helper = `exec "${runtime}/Helpers/ZumoHost.app/Contents/MacOS/ZumoHost" "$@"`;
  makeBundle(bundle, { identifier: appId, build, program, daemon, helper, extension: true });
  const app = join(bundle, "Contents/Resources/app");
  mkdirSync(app, { recursive: true });
  cpSync(join(root, "dist"), join(app, "dist"), {
    recursive: true,
    filter: (file) => !file.endsWith(".map") && !/dist\/(stand-in|mac)/.test(file),
  });
  cpSync(join(root, "resources"), join(app, "resources"), { recursive: true });
  const manifest = JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as object;
  writeFileSync(
    join(app, "package.json"),
    JSON.stringify({
      ...manifest,
      productName: productOf(appId, bundle),
      version,
      zumo: { appId, build, scheme: "zumo" },
    }),
  );
  sign(bundle, zumoSigner);
  return bundle;
}

/** Ends the apps that were started on a folder, and removes it once nothing writes there any more. */
export async function clearAway(folder: string, apps: readonly number[]): Promise<void> {
  for (const pid of apps) {
    try {
      // A page with unsaved work would keep an orderly end waiting.
      process.kill(pid, "SIGKILL");
    } catch {
      // It has ended already.
    }
  }
  await expect(() => rmSync(folder, { recursive: true, force: true })).toPass();
}
