import type { Cloud } from "../cloud.ts";
import { readFile, saveFile } from "./place.ts";
import type { Thread } from "./thread.ts";

const path = "MEMORY.md";

/** Adds a line to the memory file of a chat's place, or takes it out. All else in the file is the person's own. */
export function noteMemory(cloud: Cloud, thread: Thread, description: string, isKept: boolean): void {
  const text = readFile({ cloud, thread }, path)?.toString() ?? "# Memory\n\n";
  const line = `- ${description.replaceAll(/\s+/g, " ")}`;
  const others = text.split("\n").filter((one) => one !== line);
  const next = isKept ? `${others.join("\n").trimEnd()}\n${line}\n` : others.join("\n");
  if (next === text) return;
  saveFile({ cloud, thread }, path, Buffer.from(next), isKept ? "Remember" : "Forget");
}
