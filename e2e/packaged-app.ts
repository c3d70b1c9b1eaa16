import { cpSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { makeBundle, sign, zumoSigner } from "~/stand-ins/mac/bundle.ts";

const root = join(import.meta.dirname, "..");

interface Packaged {
  readonly appId: string;
  readonly version: string;
  readonly build: string;
}

/** Packs the built app as a signed bundle, which starts the stand-ins for the framework and for macOS. */
export function packageApp(bundle: string, { appId, version, build }: Packaged): string {
  const program = `export STAND_IN_PROGRAM="$0" NODE_OPTIONS="--require ${root}/stand-ins/mac/register.cjs"
exec "${root}/stand-ins/desktop/electron" "$@"`;
  makeBundle(bundle, { identifier: appId, build, program, extension: true });
  const app = join(bundle, "Contents/Resources/app");
  mkdirSync(app, { recursive: true });
  for (const folder of ["main", "engine", "preload", "pages", "shell-scripts.json"])
    cpSync(join(root, "dist", folder), join(app, "dist", folder), {
      recursive: true,
      filter: (file) => !file.endsWith(".map"),
    });
  cpSync(join(root, "resources"), join(app, "resources"), { recursive: true });
  const manifest = JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as object;
  writeFileSync(
    join(app, "package.json"),
    JSON.stringify({ ...manifest, version, zumo: { appId, build, scheme: "zumo" } }),
  );
  sign(bundle, zumoSigner);
  return bundle;
}
