import { createHash } from "node:crypto";
import {
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  realpathSync,
  writeFileSync,
} from "node:fs";
import { dirname, join, relative, resolve } from "node:path";
import { zipSync, type Zippable } from "fflate";

/** Who signed a bundle: an Apple-issued certificate of a team, a certificate of one's own, or nobody (ad hoc). */
interface Signer {
  readonly team: string;
  readonly apple: boolean;
}

type Signature = Signer & { readonly identifier: string; readonly seal: string };

export const zumoSigner: Signer = { team: "ZUMO123456", apple: true };

const signaturePath = "Contents/_CodeSignature/CodeResources";

/** The mark a download carries; it is no part of what is signed. */
export const quarantineMark = ".com.apple.quarantine";

export interface BundleParts {
  readonly identifier: string;
  readonly build: string;
  /** The program that starts, as a shell script. */
  readonly program: string;
  /** The same of the daemon and of its helper. */
  readonly daemon: string;
  readonly helper: string;
  /** The bundle brings the drive extension. */
  readonly extension: boolean;
  readonly signer: Signer;
}

/** Writes a small signed app bundle, laid out as the real one. */
export function makeBundle(path: string, parts: Partial<BundleParts> = {}): string {
  const {
    identifier = "com.zumo.desktop",
    build = "401",
    program = "",
    daemon = "",
    helper = "",
    extension = false,
    signer = zumoSigner,
  } = parts;
  write(
    join(path, "Contents/Info.plist"),
    infoPlist({ CFBundleIdentifier: identifier, CFBundleVersion: build, CFBundleExecutable: "Zumo" }),
  );
  write(join(path, "Contents/MacOS/Zumo"), `#!/bin/sh\n${program}\n`, 0o755);
  write(join(path, "Contents/MacOS/zmd"), `#!/bin/sh\n# build ${build}\n${daemon}\n`, 0o755);
  write(join(path, "Contents/Resources/app.asar"), "the app's own code");
  write(
    join(path, "Contents/Library/LaunchAgents", `${identifier}.zmd.plist`),
    infoPlist({ Label: `${identifier}.zmd`, BundleProgram: "Contents/MacOS/zmd" }),
  );
  if (helper)
    write(
      join(path, "Contents/Helpers/ZumoHost.app/Contents/MacOS/ZumoHost"),
      `#!/bin/sh\n${helper}\n`,
      0o755,
    );
  if (extension)
    write(
      join(path, "Contents/Extensions/ZumoFileSystem.appex/Contents/Info.plist"),
      infoPlist({ CFBundleIdentifier: `${identifier}.drive` }),
    );
  sign(path, signer);
  return path;
}

export function sign(bundle: string, signer: Signer): void {
  const identifier =
    plistValue(readFileSync(join(bundle, "Contents/Info.plist"), "utf8"), "CFBundleIdentifier") ?? "";
  const signature: Signature = { ...signer, identifier, seal: seal(bundle) };
  write(join(bundle, signaturePath), JSON.stringify(signature));
}

export function signatureOf(bundle: string): Signature | undefined {
  try {
    return JSON.parse(readFileSync(join(bundle, signaturePath), "utf8")) as Signature;
  } catch {
    return undefined;
  }
}

/** A digest of everything in the bundle that the signature covers. */
export function seal(bundle: string): string {
  const digest = createHash("sha256");
  for (const { name, mode, data } of entriesOf(bundle))
    if (name !== signaturePath) digest.update(JSON.stringify([name, mode])).update(data);
  return digest.digest("hex");
}

/** Links that lead out of the bundle, or nowhere. */
export function strayLinks(bundle: string): readonly string[] {
  const root = realpathSync(bundle);
  return entriesOf(bundle)
    .filter(({ link }) => link)
    .map(({ name }) => name)
    .filter((name) => {
      const target = resolve(root, dirname(name), readlinkSync(join(root, name)));
      return relative(root, target).startsWith("..");
    });
}

/** Files that even their owner may not change. */
export function readOnlyFiles(bundle: string): readonly string[] {
  return entriesOf(bundle)
    .filter(({ link, mode }) => !link && !(mode & 0o200))
    .map(({ name }) => join(bundle, name));
}

/** A ZIP archive of files and folders, links and modes included, as `ditto -c -k --keepParent` makes it. */
export function archiveOf(folder: string, names: readonly string[]): Uint8Array {
  const files: Zippable = {};
  for (const parent of names) {
    const found = lstatSync(join(folder, parent)).isSymbolicLink()
      ? [{ name: "", mode: 0o120755, data: Buffer.from(readlinkSync(join(folder, parent))) }]
      : entriesOf(join(folder, parent));
    for (const { name, mode, data } of found)
      files[name ? `${parent}/${name}` : parent] = [data, { os: 3, attrs: (mode << 16) >>> 0, level: 1 }];
  }
  return zipSync(files);
}

export function plistValue(text: string, key: string): string | undefined {
  return new RegExp(`<key>${key}</key>\\s*<string>([^<]*)</string>`).exec(text)?.[1];
}

interface Entry {
  readonly name: string;
  readonly mode: number;
  readonly link: boolean;
  readonly data: Buffer;
}

/** Every file and link below a folder; links are not followed. */
function entriesOf(root: string, folder = ""): readonly Entry[] {
  return readdirSync(join(root, folder), { withFileTypes: true })
    .toSorted((left, right) => (left.name < right.name ? -1 : 1))
    .flatMap((entry) => {
      const name = join(folder, entry.name);
      const path = join(root, name);
      if (entry.isDirectory()) return entriesOf(root, name);
      if (entry.name === quarantineMark) return [];
      const link = entry.isSymbolicLink();
      const data = link ? Buffer.from(readlinkSync(path)) : readFileSync(path);
      return [{ name, mode: lstatSync(path).mode, link, data }];
    });
}

function infoPlist(values: Readonly<Record<string, string>>): string {
  const entries = Object.entries(values).map(
    ([key, value]) => `\t<key>${key}</key>\n\t<string>${value}</string>\n`,
  );
  return `<?xml version="1.0" encoding="UTF-8"?>\n<plist version="1.0">\n<dict>\n${entries.join("")}</dict>\n</plist>\n`;
}

function write(path: string, text: string, mode = 0o644): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text, { mode });
}
