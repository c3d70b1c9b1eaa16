import { spawn } from "node:child_process";
import { dirname, join } from "node:path";
import type { ToolOutput } from "~/src/shared/tools.ts";
import { readJson, writeJson } from "./json-file.ts";
import { signal } from "./signal.ts";
import { changeMac, readMac } from "./state.ts";

type Items = Readonly<Record<string, { readonly status: string; readonly program: string }>>;

/** The background agents that apps registered, run by launchd: "kickstart LABEL", "kill SIGNAL LABEL", "print LABEL". */
export function launchctl(
  [command, ...rest]: readonly string[],
  mac: string,
): Partial<ToolOutput> & { readonly status?: number } {
  const name = rest.at(-1)!.split("/").at(-1)!;
  const program = agentProgram(mac, name);
  if (!program || readMac(mac).isUnloaded)
    return { status: 113, stderr: `Could not find service "${name}" in domain for user gui\n` };
  const pid = readMac(mac).agentPids[name];
  const isRunning = pid !== undefined && signal(pid);
  if (command === "kill" && isRunning) signal(pid, "SIGTERM");
  if (command === "kickstart" && !isRunning) startAgent(mac, name, program);
  return {};
}

/** The daemon of a registered agent: it lies beside the app's own program. */
export function agentProgram(mac: string, name: string): string | undefined {
  const item = readItems(mac)[`${name}.plist`];
  return item?.status === "enabled" ? join(dirname(item.program), "zmd") : undefined;
}

export function startAgent(mac: string, name: string, program: string): void {
  const { pid } = spawn(program, ["--background", name], { detached: true, stdio: "ignore" });
  changeMac(mac, ({ agentPids }) => ({ agentPids: { ...agentPids, [name]: pid! } }));
}

/** In System Settings the person allows what waits for them. */
export function allowAgents(mac: string): void {
  const allowed = Object.entries(readItems(mac)).map(([name, item]) => [
    name,
    item.status === "requires-approval" ? { ...item, status: "enabled" } : item,
  ]);
  writeJson(itemsFile(mac), Object.fromEntries(allowed));
}

function readItems(mac: string): Items {
  return (readJson(itemsFile(mac)) as Items | undefined) ?? {};
}

function itemsFile(mac: string): string {
  return join(mac, "login-items.json");
}
