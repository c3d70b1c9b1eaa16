// `npm run package`: makes the Mac's app bundle from what is built.
//   --id ID           which edition; the local one when left out
//   --build NUMBER    its build number
//   --settings FILE   JSON of the edition's servers, update feed and crash reports
//   --identity NAME   signs the bundle
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { parseArgs } from "node:util";
import { packager } from "@electron/packager";
import { installPaths } from "../src/main/manifest.ts";

const root = join(import.meta.dirname, "..");
const shipped = ["/package.json", "/resources", "/dist"];
const built = ["main", "engine", "preload", "pages", "frame", "shell-scripts.json"];

const { values } = parseArgs({
  options: {
    id: { type: "string" },
    build: { type: "string" },
    settings: { type: "string" },
    identity: { type: "string" },
    // Where the framework's archive lies, on machines that can't fetch it.
    framework: { type: "string" },
  },
});
const manifest = JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as {
  readonly name: string;
  readonly productName: string;
  readonly version: string;
  readonly description: string;
  readonly type: string;
  readonly main: string;
  readonly zumo: { readonly appId: string; readonly scheme: string };
};
const zumo = {
  ...manifest.zumo,
  ...(values.settings && (JSON.parse(readFileSync(values.settings, "utf8")) as object)),
  ...(values.id && { appId: values.id }),
  build: values.build ?? manifest.version,
  built: new Date().toISOString(),
  commit: execFileSync("git", ["rev-parse", "HEAD"], { cwd: root, encoding: "utf8" }).trim(),
};

const [folder] = await packager({
  dir: root,
  out: join(root, "release"),
  overwrite: true,
  platform: "darwin",
  arch: "arm64",
  name: basename(installPaths[zumo.appId] ?? manifest.productName, ".app"),
  appBundleId: zumo.appId,
  appVersion: manifest.version,
  buildVersion: zumo.build,
  icon: macIcon(join(root, "packages/assets/files/icon.png")),
  protocols: [{ name: manifest.productName, schemes: [...new Set(["zumo", "zmfs", zumo.scheme])] }],
  usageDescription: { Microphone: "Zumo listens while you dictate a message." },
  asar: true,
  // Every program is one file that holds what it needs.
  prune: false,
  ignore: (path) => path !== "" && !isShipped(path),
  afterCopy: [
    (copy, _version, _platform, _arch, done) => {
      const { name, productName, version, description, type, main } = manifest;
      const own = { name, productName, version, description, type, main, zumo };
      writeFileSync(join(copy, "package.json"), JSON.stringify(own, null, 2));
      done();
    },
  ],
  ...(values.identity && { osxSign: { identity: values.identity } }),
  ...(values.framework && { electronZipDir: values.framework }),
});
console.log(folder);

function isShipped(path: string): boolean {
  if (path.endsWith(".map")) return false;
  const [, top, part] = path.split("/");
  return shipped.includes(`/${top}`) && (top !== "dist" || !part || built.includes(part));
}

/** The Mac's icon format is a list of pictures, each with its kind and length before it. */
function macIcon(picture: string): string {
  const image = readFileSync(picture);
  const header = (kind: string, length: number) => {
    const bytes = Buffer.alloc(8, kind, "latin1");
    bytes.writeUInt32BE(length, 4);
    return bytes;
  };
  // "ic09" is 512 pixels wide.
  const entry = Buffer.concat([header("ic09", image.length + 8), image]);
  const file = join(mkdtempSync(join(tmpdir(), "zumo-icon-")), "icon.icns");
  writeFileSync(file, Buffer.concat([header("icns", entry.length + 8), entry]));
  return file;
}
