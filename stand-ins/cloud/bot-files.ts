import type { Cloud } from "./cloud.ts";
import { putFile } from "./files/put-file.ts";
import { openRepository } from "./files/repositories.ts";
import { nodeAtPath, treeAt } from "./files/tree.ts";
import type { WorkspaceRecord } from "./records.ts";

interface BotFiles {
  /** How the bot is to be; the usual way when nobody said. */
  readonly personality?: string | undefined;
  readonly memories?: readonly string[];
}

const usualPersonality = "Friendly and to the point. Shows something early, and asks when a choice is yours.";
const soul = ".zumo/SOUL.md";

/** Writes the files that shape a bot among a person's own, where they can read and change them. */
export function addBotFiles(
  cloud: Cloud,
  workspace: WorkspaceRecord,
  personId: string,
  { personality = usualPersonality, memories = [] }: BotFiles = {},
): void {
  const own = openRepository(cloud, workspace.id, "personal", personId);
  if (nodeAtPath(treeAt(own), own.rootId, soul)) return;
  const write = (path: string, title: string, text: string) =>
    putFile(cloud, own, path, Buffer.from(`# ${title}\n\n${text}\n`), { personId });
  write(soul, workspace.agentName, personality);
  write(
    ".zumo/memory/how-we-met.md",
    "How we met",
    memories.map((line) => `- ${line}`).join("\n") || "We have only just begun to work together.",
  );
}
