// Bundles the stand-in, so that it starts as fast as a program would.
import { renameSync, rmSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "vite";

const here = fileURLToPath(new URL(".", import.meta.url));
const target = join(here, "../../dist/stand-in");
/**
 * Named after the process, so that builds running side by side don't write into one folder.
 */
const draft = `${target}.${process.pid}`;
const { version } = createRequire(import.meta.url)("electron/package.json");

/**
 * The builds share the draft folder and run at once, so emptyOutDir has to stay off, or one could
 * delete another's output.
 */
const bundle = (input, format, options) => {
  const extension = format === "cjs" ? "cjs" : "js";
  return build({
    configFile: false,
    root: here,
    logLevel: "warn",
    define: { __ELECTRON_VERSION__: JSON.stringify(version) },
    build: {
      outDir: draft,
      emptyOutDir: false,
      minify: false,
      rolldownOptions: {
        input,
        output: { format, entryFileNames: `[name].${extension}`, chunkFileNames: `[name].${extension}` },
      },
      ...options,
    },
  });
};
const inputs = (...names) => Object.fromEntries(names.map((name) => [name, join(here, `${name}.ts`)]));

// If a bundle fails, the script stops here and the previous target stays in place.
await Promise.all([
  bundle(inputs("run", "index", "service", "utility"), "cjs", { ssr: true, target: "node20" }),
  bundle(inputs("page-world"), "iife", { target: "chrome140" }),
  bundle(inputs("page-companion"), "iife", { target: "chrome140" }),
]);
// A folder that still has files can't be renamed over, so the old one goes first.
rmSync(target, { recursive: true, force: true });
renameSync(draft, target);
