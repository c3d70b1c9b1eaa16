// One macOS tool as a program of its own: "codesign --verify …". The folder in STAND_IN_MAC is the Mac.
import { playTool } from "./tools.ts";

const [tool = "", ...args] = process.argv.slice(2);
const { status = 0, stdout = "", stderr = "" } = playTool(tool, args, process.env["STAND_IN_MAC"]!)!;
process.stdout.write(stdout);
process.stderr.write(stderr);
process.exitCode = status;
