import { existsSync, readFileSync, statSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join, resolve } from "node:path";

export interface CommandLine {
  /** The program that a person or a test started. */
  readonly executable: string;
  readonly isPackaged: boolean;
  readonly folder: string;
  readonly manifest: Manifest;
  /** Where the browser and the lock of the only instance lie. The app has to go by the switch itself. */
  readonly userData: string;
  /** Where others may connect to the browser. Tests leave the choice to the system with 0. */
  readonly debuggingPort: number | undefined;
  /** As the app sees it. */
  readonly argv: readonly string[];
}

interface Manifest {
  readonly name: string;
  readonly productName?: string;
  readonly version?: string;
  readonly main?: string;
}

/** Reads what the framework's own program would: switches, then the app's folder or file, then the app's arguments. */
export function readCommandLine(args: readonly string[], env: NodeJS.ProcessEnv): CommandLine {
  const executable = env["STAND_IN_EXECUTABLE"] ?? process.execPath;
  const bundled = join(dirname(executable), "../Resources/app");
  const isPackaged = executable.includes(".app/Contents/MacOS/") && existsSync(bundled);
  const own = args.filter((one) => !one.startsWith("--inspect"));
  const named = own.find((one) => !one.startsWith("-"));
  const folder = isPackaged ? bundled : appFolder(resolve(named ?? "."));
  const manifest = JSON.parse(readFileSync(join(folder, "package.json"), "utf8")) as Manifest;
  const config = env["XDG_CONFIG_HOME"] || join(homedir(), ".config");
  const switched = (name: string) =>
    own.find((one) => one.startsWith(`--${name}=`))?.slice(`--${name}=`.length);
  const debuggingPort = switched("remote-debugging-port");
  return {
    executable,
    isPackaged,
    folder,
    manifest,
    userData: resolve(switched("user-data-dir") ?? join(config, manifest.productName ?? manifest.name)),
    debuggingPort: debuggingPort === undefined ? undefined : Number(debuggingPort),
    argv: isPackaged
      ? [executable, ...own]
      : [executable, named ?? ".", ...own.filter((one) => one !== named)],
  };
}

function appFolder(named: string): string {
  let folder = statSync(named).isDirectory() ? named : dirname(named);
  while (!existsSync(join(folder, "package.json")) && folder !== dirname(folder)) folder = dirname(folder);
  return folder;
}
