// The program behind `stand-ins/desktop/electron`: makes `electron` lead to the stand-in, then loads the app.
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { App } from "./app.ts";
import { readCommandLine } from "./command-line.ts";
import { answerImports, answerRequires } from "./electron-module.ts";
import { presentProcess } from "./platform.ts";

const target = join(__dirname, "index.cjs");
answerRequires(target);
answerImports(target);

const { argv, executable, folder, manifest } = readCommandLine(process.argv.slice(2), process.env);
// Saved before `process.execPath` is replaced below; a value that is already set stays.
process.env["STAND_IN_NODE"] ??= process.execPath;
// Comes before the `require`, so modules loaded there already see the platform and type set here.
presentProcess("browser");
const electron = require(target) as { readonly app: App };
// As the prototype, the proxy is reached only for names that the module itself doesn't have.
Object.setPrototypeOf(electron, missingExports());
process.argv = [...argv];
process.execPath = executable;

import(pathToFileURL(join(folder, manifest.main ?? "index.js")).href).then(
  () => electron.app.emit("stand-in:loaded"),
  (error: unknown) => {
    console.error(error);
    process.exit(1);
  },
);

/** Names a missing export instead of handing out undefined. */
function missingExports(): object {
  // Awaiting a value looks up `then`, and module loaders probe the others, so these have to give
  // undefined quietly instead of throwing.
  const passedOver = ["then", "default", "__esModule", "module.exports"];
  return new Proxy(Object.create(null) as object, {
    get(_, key) {
      if (typeof key === "string" && !passedOver.includes(key) && !(key in Object.prototype))
        throw new Error(`the stand-in lacks ${key}`);
      return Reflect.get(Object.prototype, key) as unknown;
    },
  });
}
