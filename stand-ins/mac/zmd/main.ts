// The daemon that makes a Mac one of its person's computers: one program, told by its switches what to do.
import { writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { basename, join } from "node:path";
import { agentProgram, startAgent } from "../agents.ts";
import { macFolder, readMac } from "../state.ts";
import { openDrive } from "./drive.ts";
import { retire, signOut } from "./leave.ts";
import { restartRequest, serveMac } from "./serve.ts";
import { installToolbox, toolboxAnswer } from "./toolbox.ts";

const args = process.argv.slice(2);
const after = (name: string) => (args.includes(name) ? args[args.indexOf(name) + 1] : undefined);
/** An agent, to which nobody passes its folder, finds it by the name of the app that brought it. */
const support =
  after("--support-dir") ??
  join(
    process.env["XDG_CONFIG_HOME"] || join(homedir(), ".config"),
    productOf(after("--background") ?? ""),
    "zmd",
  );

function productOf(agent: string): string {
  const program = agentProgram(macFolder(), agent) ?? "Zumo.app/Contents/MacOS/zmd";
  return basename(join(program, "../../.."), ".app");
}

const print = (answer: unknown) => console.log(JSON.stringify(answer));

process.on("SIGTERM", () => {
  if (!readMac(macFolder()).isHanging) process.exit(0);
});

switch (args[0]) {
  case "--desktop":
    process.stdin.resume().on("end", () => {
      openDrive(support).eject();
      process.exit(0);
    });
    await serveMac({ support, isAgent: false });
    process.exit(0);
    break;
  case "--background": {
    const name = args[1]!;
    // launchd ends an agent that is no longer registered, and starts one anew that ended by itself.
    setInterval(() => agentProgram(macFolder(), name) ?? process.exit(0), 500);
    await serveMac({ support, isAgent: true });
    const program = agentProgram(macFolder(), name);
    if (program) startAgent(macFolder(), name, program);
    process.exit(0);
    break;
  }
  case "--request-restart":
    writeFileSync(join(after("--state-dir")!, restartRequest), "");
    break;
  case "--drive-extension":
    print({ extension: readMac(macFolder()).extension });
    break;
  case "--toolbox":
    print(toolboxAnswer(support));
    break;
  case "--install-toolbox":
    process.exitCode = await installToolbox(support, after("--hosts") ?? "");
    break;
  case "--agents":
    print({ agents: readMac(macFolder()).codingAgents, path: ["/opt/homebrew/bin", "/usr/local/bin"] });
    break;
  case "--sign-out":
    process.exitCode = await signOut(support);
    break;
  case "--retire":
    retire(support, after("--to")!, after("--discard-kept"));
    break;
  case "--decide-kept":
    openDrive(support).removeKept(args.at(-2)!);
    break;
  default:
    console.error(`zmd: unknown switch ${args[0]}`);
    process.exitCode = 64;
}
