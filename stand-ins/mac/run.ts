// One macOS tool as a program of its own: "codesign --verify …".
import { macFolder } from "./state.ts";
import { playTool } from "./tools.ts";

const [tool = "", ...args] = process.argv.slice(2);
const { status = 0, stdout = "", stderr = "" } = playTool(tool, args, macFolder())!;
process.stdout.write(stdout);
process.stderr.write(stderr);
process.exitCode = status;
