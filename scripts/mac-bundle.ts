// What the Mac's app bundle gets besides the framework and the app's own code.
import { execFileSync } from "node:child_process";
import { cp, stat } from "node:fs/promises";
import { join } from "node:path";
import { flipFuses, FuseState, FuseV1Options, FuseVersion, getCurrentFuseWire } from "@electron/fuses";

/** Keeps other programs from running as the app, with its rights and its access to the keychain. */
const fuses = [
  { fuse: FuseV1Options.RunAsNode, on: false },
  { fuse: FuseV1Options.EnableNodeOptionsEnvironmentVariable, on: false },
  { fuse: FuseV1Options.EnableNodeCliInspectArguments, on: false },
  { fuse: FuseV1Options.EnableEmbeddedAsarIntegrityValidation, on: true },
  { fuse: FuseV1Options.OnlyLoadAppFromAsar, on: true },
  { fuse: FuseV1Options.GrantFileProtocolExtraPrivileges, on: false },
] as const;

/** Sets the framework's fuses in a bundle, which breaks its signature. */
export async function setFuses(bundle: string): Promise<void> {
  const before = await getCurrentFuseWire(bundle);
  const gone = fuses.filter(({ fuse }) => ![FuseState.ENABLE, FuseState.DISABLE].includes(before[fuse]!));
  // It can still be written, and then read back, but nothing in the framework heeds it.
  if (gone.length) throw new Error(`The framework has no such fuses: ${namesOf(gone)}`);
  const wanted = Object.fromEntries(fuses.map(({ fuse, on }) => [fuse, on]));
  await flipFuses(bundle, { version: FuseVersion.V1, ...wanted });
}

/** Reads the fuses back, and fails when one isn't as it should be. */
export async function checkFuses(bundle: string): Promise<void> {
  const found = await getCurrentFuseWire(bundle);
  const wrong = fuses.filter(({ fuse, on }) => found[fuse] !== (on ? FuseState.ENABLE : FuseState.DISABLE));
  if (wrong.length) throw new Error(`These fuses of the framework aren't set: ${namesOf(wrong)}`);
}

function namesOf(some: readonly (typeof fuses)[number][]): string {
  return some.map(({ fuse }) => FuseV1Options[fuse]).join(", ");
}

/** A Mac runs nothing whose signature is broken, not even what it made itself. */
export function signForThisMac(bundle: string): void {
  const kept = "--preserve-metadata=entitlements,requirements,flags,runtime";
  execFileSync("/usr/bin/codesign", ["--sign", "-", "--force", kept, "--deep", bundle], { stdio: "inherit" });
}

/** What the app needs beside its own code, as it lies in `Contents`. */
export function nativeParts(appId: string): readonly string[] {
  return [
    "MacOS/zmd",
    "Helpers/ZumoHost.app",
    "Extensions/ZumoFileSystem.appex",
    `Library/LaunchAgents/${appId}.zmd.plist`,
  ];
}

/** Copies the native parts into a bundle, and fails when one is missing. */
export async function addNativeParts(folder: string, bundle: string, appId: string): Promise<void> {
  for (const part of nativeParts(appId)) {
    const source = join(folder, part);
    if (!(await stat(source).catch(() => undefined))) throw new Error(`${source} is missing`);
    await cp(source, join(bundle, "Contents", part), { recursive: true, verbatimSymlinks: true });
  }
}

/** The rights that a program of the bundle needs: its scripts are compiled as they run, and two kinds hear. */
export function entitlementsOf(file: string): string[] {
  const hears = !/\((Renderer|GPU|Plugin)\)/.test(file);
  return ["com.apple.security.cs.allow-jit", ...(hears ? ["com.apple.security.device.audio-input"] : [])];
}
