import { createHash, randomUUID } from "node:crypto";
import { hostname } from "node:os";
import { longestName } from "~/packages/agreed/limits.ts";
import type { RunTool } from "~/src/shared/tools.ts";

/** Every build must use the same one, or a Mac would come back as another computer. */
const namespace = Buffer.from("5d0c8e4f27b64e0f9c41a6f3b8d21e77", "hex");

/** The same Mac, person and workspace always give the same id, as a name-based UUID. */
export async function computerID(run: RunTool, user: string, workspace: string): Promise<string> {
  const { stdout } = await run("/usr/sbin/ioreg", ["-rd1", "-c", "IOPlatformExpertDevice"], {
    timeoutMs: 5000,
  }).catch(() => ({ stdout: "" }));
  const hardware = /"IOPlatformUUID" = "([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})"/i.exec(stdout)?.[1];
  if (hardware === undefined) return randomUUID();
  const bytes = createHash("sha1")
    .update(namespace)
    .update(`${hardware.toLowerCase()}\n${user}\n${workspace}`)
    .digest()
    .subarray(0, 16);
  bytes[6] = (bytes[6]! & 0x0f) | 0x50;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  return bytes.toString("hex").replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, "$1-$2-$3-$4-$5");
}

/** What the person calls this Mac. */
export async function computerName(run: RunTool): Promise<string> {
  const { stdout } = await run("/usr/sbin/scutil", ["--get", "ComputerName"], { timeoutMs: 2000 }).catch(
    () => ({ stdout: "" }),
  );
  const plain = (stdout.trim() || hostname()).replace(/\p{Cc}/gu, "");
  return Array.from(plain).slice(0, longestName).join("").trim() || "This Mac";
}
