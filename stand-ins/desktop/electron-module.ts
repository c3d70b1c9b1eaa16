import Module, { register } from "node:module";
import { pathToFileURL } from "node:url";

type Resolve = (request: string, ...rest: readonly unknown[]) => string;

const names = ["electron", "electron/main", "electron/common", "electron/utility"];

/** Makes `electron` lead to a file, from wherever in this process it is required. */
export function answerRequires(file: string): void {
  const modules = Module as unknown as { _resolveFilename: Resolve };
  const resolveFilename = modules._resolveFilename;
  modules._resolveFilename = (request, ...rest) =>
    names.includes(request) ? file : resolveFilename(request, ...rest);
}

/** The same for imports. Node answers these from a thread of its own, which takes as long to start as the process. */
export function answerImports(file: string): void {
  register(
    `data:text/javascript,${encodeURIComponent(
      `export const resolve = (name, context, next) => ${JSON.stringify(names)}.includes(name)
        ? { url: ${JSON.stringify(pathToFileURL(file).href)}, format: "commonjs", shortCircuit: true }
        : next(name, context)`,
    )}`,
  );
}
