import { frameErrorCodes, type PageReadResult } from "../protocol/messages.ts";

// The frame loads nothing by address: each file comes through the app, which admits only so many calls a second.

interface Waiting {
  readonly path: string;
  readonly resolve: (result: PageReadResult) => void;
  readonly reject: (error: unknown) => void;
  readonly triesLeft: number;
}

const betweenReadsMs = 60;
const windowMs = 1000;
const mostReads = 4;
const triesAgain = 3;

const waiting: Waiting[] = [];
const urls = new Map<string, Promise<string | null>>();
let running = 0;
let nextStart = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

function startNext(): void {
  if (timer !== undefined || running >= mostReads || waiting.length === 0) return;
  const wait = nextStart - performance.now();
  if (wait > 0) {
    timer = setTimeout(() => {
      timer = undefined;
      startNext();
    }, wait);
    return;
  }
  nextStart = performance.now() + betweenReadsMs;
  void readOne(waiting.shift()!);
  startNext();
}

async function readOne(one: Waiting): Promise<void> {
  running += 1;
  try {
    one.resolve(await window.zumo.read(one.path));
  } catch (error) {
    if ((error as { readonly code?: unknown }).code === frameErrorCodes.rate && one.triesLeft > 0) {
      waiting.unshift({ ...one, triesLeft: one.triesLeft - 1 });
      nextStart = performance.now() + windowMs;
    } else one.reject(error);
  }
  running -= 1;
  startNext();
}

function read(path: string): Promise<PageReadResult> {
  return new Promise((resolve, reject) => {
    waiting.push({ path, resolve, reject, triesLeft: triesAgain });
    startNext();
  });
}

/** An address for the file that the page's elements can show; null when it couldn't be read. */
export function fileURL(path: string): Promise<string | null> {
  const known = urls.get(path);
  if (known) return known;
  const url = read(path).then(
    (result) => ("url" in result ? result.url : URL.createObjectURL(blobOf(result))),
    (error: unknown) => {
      console.warn(`Zumo couldn't read ${path}: ${error instanceof Error ? error.message : String(error)}`);
      return null;
    },
  );
  urls.set(path, url);
  return url;
}

function blobOf(result: PageReadResult): Blob {
  return new Blob(["bytes" in result ? result.bytes : "text" in result ? result.text : ""], {
    type: result.type,
  });
}

export async function fileBytes(path: string): Promise<ArrayBuffer> {
  const result = await read(path);
  if ("bytes" in result) return result.bytes;
  if ("text" in result) throw new Error(`${path} isn't a file Zumo can show`);
  const base64 = atob(result.url.slice(result.url.indexOf(",") + 1));
  return Uint8Array.from(base64, (letter) => letter.charCodeAt(0)).buffer;
}
