import { join } from "node:path";
import { app, safeStorage } from "electron";
import type { Ask } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import type { Configuration } from "../config.ts";
import { copyFile } from "./clipboard-file.ts";
import { loginItem } from "./login-item.ts";
import { folderProbe } from "./reach.ts";
import type { AnswerText } from "./supervisor.ts";

/** Folder of files that were copied to the clipboard. */
export function copiesFolder(): string {
  return join(app.getPath("userData"), "Copied");
}

/** Serves what the engine can't do itself. An answer without text tells it that the request failed. */
export function answerAsks(
  config: Pick<Configuration, "appId" | "installed">,
  log: Log,
): (ask: Ask) => Promise<AnswerText> {
  const reach = folderProbe(log);

  const textFor = async ({ type, text }: Ask): Promise<string | undefined> => {
    switch (type) {
      case "agent":
      case "login":
        // Another copy of the app would register itself in place of the installed one.
        return config.installed ? loginItem(type, text, config.appId, log) : undefined;
      case "reach":
        return reach(text);
      case "copy":
        return (await copyFile(text, copiesFolder(), log)) ? "" : undefined;
      case "seal":
        return keychain(type, log, async () =>
          (await safeStorage.encryptStringAsync(text)).toString("base64"),
        );
      case "open":
        return keychain(
          type,
          log,
          async () => (await safeStorage.decryptStringAsync(Buffer.from(text, "base64"))).result,
        );
      default:
        return undefined;
    }
  };

  return async (ask) => {
    const text = await textFor(ask);
    return text === undefined ? {} : { text };
  };
}

async function keychain(request: string, log: Log, work: () => Promise<string>): Promise<string | undefined> {
  try {
    return await work();
  } catch (error) {
    void log("session:keychain", { request, error: String(error) });
    return undefined;
  }
}
