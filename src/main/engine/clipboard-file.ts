import { resolve, sep } from "node:path";
import { pathToFileURL } from "node:url";
import { clipboard, ClipboardItem } from "electron";
import type { Log } from "~/src/shared/log.ts";

/** Puts a file of the copies folder on the clipboard, to be pasted as a file. Tells whether it is there. */
export async function copyFile(path: string, copies: string, log: Log): Promise<boolean> {
  const file = resolve(path);
  if (!file.startsWith(copies + sep)) return false;
  try {
    const type = 'electron application/osclipboard;format="public.file-url"';
    await clipboard.write([new ClipboardItem({ [type]: pathToFileURL(file).href })]);
    return true;
  } catch (error) {
    void log("clipboard:failed", { error: String(error) });
    return false;
  }
}
