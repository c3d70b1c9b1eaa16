import { join } from "node:path";
import { build, type Plugin, type Rolldown } from "vite";

const packages = join(import.meta.dirname, "../node_modules");
/** The package has this file, but doesn't export it. */
const plainDecoder = "meshoptimizer/meshopt_decoder_reference.js";

const query = "?script";
const prefix = "\0script:";

/**
 * Makes `import text from "./file.ts?script"` the text of one classic script that holds the file and all it imports.
 * That is how code gets into documents that load nothing: the app carries it as text and never runs it itself.
 */
export function scriptText(): Plugin {
  return {
    name: "script-text",
    enforce: "pre",
    async resolveId(source, importer) {
      if (!source.endsWith(query)) return null;
      const file = await this.resolve(source.slice(0, -query.length), importer);
      return file && `${prefix}${file.id}.js`;
    },
    async load(id) {
      if (!id.startsWith(prefix)) return null;
      const { code, moduleIds } = await bundleScript(id.slice(prefix.length, -".js".length));
      for (const file of moduleIds) if (!file.startsWith("\0")) this.addWatchFile(file.replace(/\?.*$/, ""));
      return { code: `export default ${JSON.stringify(code)};`, map: null };
    },
  };
}

/** One classic script with a file and all that it imports. */
export async function bundleScript(file: string): Promise<Rolldown.OutputChunk> {
  const built = (await build({
    configFile: false,
    logLevel: "error",
    resolve: { tsconfigPaths: true, alias: { [plainDecoder]: join(packages, plainDecoder) } },
    build: {
      write: false,
      copyPublicDir: false,
      target: "chrome140",
      rolldownOptions: {
        input: file,
        output: { format: "iife", codeSplitting: false, strict: true },
        // Takes an icon's drawing without its component, and so without React.
        treeshake: { manualPureFunctions: ["createLucideIcon"] },
      },
    },
  })) as Rolldown.RolldownOutput;
  return built.output[0];
}
