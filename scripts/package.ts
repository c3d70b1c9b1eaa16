// `npm run package`: makes the Mac's app bundle from what is built.
//   --id ID           which edition; the local one when left out
//   --build NUMBER    its build number
//   --settings FILE   JSON of the edition's servers, update feed and crash reports
//   --native FOLDER   what is built elsewhere, laid out and signed as it is to lie in the bundle's `Contents`: the daemon
//                     `MacOS/zmd`, its helper `Helpers/ZumoHost.app`, the drive `Extensions/ZumoFileSystem.appex`, and
//                     `Library/LaunchAgents/<id>.zmd.plist`, by which macOS runs the daemon without the app
//   --identity NAME   signs the bundle. Without it, only this Mac runs the app
//   --notarize NAME   has Apple notarize it, with the credentials that `xcrun notarytool store-credentials NAME` keeps
// The identity, the credentials and the native parts come from whoever releases the app; an app without native parts
// runs, but can't lend its Mac to the agents.
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { packager } from "@electron/packager";
import { productOf } from "./edition.ts";
import {
  addNativeParts,
  checkFuses,
  entitlementsOf,
  nativeParts,
  setFuses,
  signForThisMac,
} from "./mac-bundle.ts";

const root = join(import.meta.dirname, "..");
const shipped = ["/package.json", "/resources", "/dist"];
const built = ["main", "engine", "preload", "pages", "frame", "shell-scripts.json"];

const { values } = parseArgs({
  options: {
    id: { type: "string" },
    build: { type: "string" },
    settings: { type: "string" },
    native: { type: "string" },
    identity: { type: "string" },
    notarize: { type: "string" },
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

const product = productOf(zumo.appId, manifest.productName);
if (values.notarize && !values.identity)
  throw new Error("Only what is signed can be notarized: name an --identity");

const [folder] = await packager({
  dir: root,
  out: join(root, "release"),
  overwrite: true,
  platform: "darwin",
  arch: "arm64",
  name: product,
  appBundleId: zumo.appId,
  appVersion: manifest.version,
  buildVersion: zumo.build,
  icon: macIcon(join(root, "packages/assets/files/icon.png")),
  protocols: [{ name: manifest.productName, schemes: [...new Set(["zumo", "zmfs", zumo.scheme])] }],
  appCategoryType: "public.app-category.productivity",
  usageDescription: {
    Microphone: "Zumo listens while you dictate a message.",
    DownloadsFolder: "Zumo moves itself from your Downloads folder to your Applications folder.",
    NetworkVolumes: "Zumo shows your organization’s files as a drive in the Finder.",
  },
  // Banners that stay until they are answered have their buttons at hand.
  extendInfo: { NSUserNotificationAlertStyle: "alert" },
  asar: true,
  // Every program is one file that holds what it needs.
  prune: false,
  ignore: (path) => path !== "" && !isShipped(path),
  // The bundle has its name and its signature yet to come.
  afterCopy: [(copy, _version, _platform, _arch, done) => void complete(copy).then(() => done(), done)],
  ...(values.identity && { osxSign: signing(values.identity) }),
  ...(values.notarize && { osxNotarize: { keychainProfile: values.notarize } }),
  ...(values.framework && { electronZipDir: values.framework }),
});
const bundle = join(folder!, `${product}.app`);
await checkFuses(bundle);
if (!values.identity && process.platform === "darwin") signForThisMac(bundle);
console.log(folder);

/** Adds to the framework's bundle, in whose folder for resources the app was copied, what is the app's besides. */
async function complete(copy: string): Promise<void> {
  const { name, version, description, type, main } = manifest;
  const own = { name, productName: product, version, description, type, main, zumo };
  writeFileSync(join(copy, "package.json"), JSON.stringify(own, null, 2));
  const framework = join(copy, "../../..");
  if (values.native) await addNativeParts(values.native, framework, zumo.appId);
  await setFuses(framework);
}

function signing(identity: string) {
  return {
    identity,
    // Left out, this lets a failed signing pass for a success.
    continueOnError: false,
    optionsForFile: (file: string) => ({ entitlements: entitlementsOf(file) }),
    // The native parts keep the rights that they were signed with.
    ignore: (file: string) => nativeParts(zumo.appId).some((part) => file.includes(`.app/Contents/${part}`)),
  };
}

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
