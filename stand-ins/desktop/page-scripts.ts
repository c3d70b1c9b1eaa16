import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { toBrowser } from "./addresses.ts";

/** Keeps page code from speaking to the preload script's side and to this process. */
export const secret = randomUUID().replaceAll("-", "");

/** What both injected scripts find as `standIn`. */
export interface PageSettings {
  readonly secret: string;
  /** Path of this page's socket. */
  readonly socket: string;
  readonly argv: readonly string[];
  readonly platform: string;
  readonly preload?: Preload;
}
export type Preload = (require: unknown, module: object, exports: object, process: object) => void;

/** Runs among the page's own code, first of all: the side of the bridge that page code can reach. */
export function companionScript(): string {
  return `{const standIn=${JSON.stringify({ secret, platform: process.platform })};\n${built("page-companion.js")}\n}`;
}

/** Runs apart from the page's code: the preload script and what it can call. */
export function preloadScript(
  settings: Omit<PageSettings, "secret">,
  preloadFile: string | undefined,
): string {
  const preload = preloadFile ? toBrowser(readFileSync(preloadFile, "utf8")) : "";
  const values = toBrowser(JSON.stringify({ ...settings, secret }));
  // Frames and error pages run the same scripts; only a window's own document has a bridge.
  return (
    `if(window===top&&/^http/.test(location.protocol)){const standIn=${values};` +
    `standIn.preload=function(require,module,exports,process){${preload}\n};\n${built("page-world.js")}\n}`
  );
}

const scripts = new Map<string, string>();

function built(name: string): string {
  const text = scripts.get(name) ?? readFileSync(join(__dirname, name), "utf8");
  scripts.set(name, text);
  return text;
}
