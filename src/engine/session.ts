import { readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { exists } from "~/src/shared/exists.ts";
import type { Log } from "~/src/shared/log.ts";
import { writePrivate } from "~/src/shared/private-write.ts";
import type { MainProcess } from "./main-process.ts";

export interface SessionStore {
  /** The kept token; empty when nobody is signed in or the file can't be read. */
  read(): Promise<string>;
  /** Keeps a token; an empty one forgets the last. */
  write(token: string): Promise<void>;
  /** Notes beside the token whether it is to end, for the next start. A new token begins without the note. */
  noteEnding(isWanted: boolean): Promise<void>;
  isEnding(): Promise<boolean>;
}

interface SessionPlace {
  readonly data: string;
  /** Each API has a sign-in of its own. */
  readonly api: string;
  /** The token is sealed by the operating system's string encryption. */
  readonly sealed: boolean;
}

/** Keeps the session token in a private file. */
export function sessionStore({ data, api, sealed }: SessionPlace, main: MainProcess, log: Log): SessionStore {
  const file = join(data, `session-${encodeURIComponent(api)}`);
  const note = `${file}.ending`;
  // Earlier versions kept one session for every API.
  let written = rm(join(data, "session"), { force: true }).catch(() => {});

  const read = async (): Promise<string> => {
    const text = (await readFile(file, "utf8").catch(emptyWhenMissing)).trim();
    if (!text) return "";
    let failure: unknown = new Error("the session file holds no session");
    if (sealed) {
      const opened = await main.ask("open", text).catch((error: unknown) => {
        failure = error;
        return "";
      });
      if (isToken(opened)) return opened;
    }
    if (!isToken(text) || isSealed(text)) throw failure;
    if (sealed)
      await write(text).catch(async (error: unknown) => {
        void log("session:unsaved", { error: String(error) });
        // Signing in again is better than a token that anybody can read.
        await write("").catch((fault: unknown) => log("session:undeleted", { error: String(fault) }));
      });
    return text;
  };

  const write = async (token: string): Promise<void> => {
    if (token && !isToken(token)) throw new Error("the session's token can't be sent");
    if (token) await writePrivate(file, sealed ? await main.ask("seal", token) : token);
    // A folder that refuses to lose the file may still let it be emptied.
    else await rm(file, { force: true }).catch(() => writeFile(file, ""));
    await rm(note, { force: true });
  };

  // One after another, so that a slow sign-out can't take the next sign-in's file away.
  const inTurn = (change: () => Promise<void>): Promise<void> => {
    const next = written.then(change);
    written = next.catch(() => {});
    return next;
  };

  return {
    read: () =>
      read().catch(async (error: unknown) => {
        await log("session:unreadable", { error: String(error) });
        return "";
      }),
    write: (token) => inTurn(() => write(token)),
    noteEnding: (isWanted) =>
      inTurn(() => (isWanted ? writePrivate(note, "") : rm(note, { force: true }))).catch((error: unknown) =>
        log("session:unnoted", { error: String(error) }),
      ),
    isEnding: () => exists(note),
  };
}

function emptyWhenMissing(error: NodeJS.ErrnoException): string {
  if (error.code === "ENOENT") return "";
  throw error;
}

/** Whether a text can be sent as a bearer token. */
function isToken(text: string): boolean {
  return /^[!-~]+$/.test(text);
}

/** Sealed texts begin, under their base64, with the encryption's version: "v10", "v11" and so on. */
function isSealed(text: string): boolean {
  return text.startsWith("djE");
}
