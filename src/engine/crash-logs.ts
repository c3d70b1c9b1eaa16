import { readdir, readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { isPlainPath, outsidePrograms } from "~/src/shared/binaries.ts";
import type { CrashLogSettings, OwnFacts } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import { writePrivate } from "~/src/shared/private-write.ts";
import { machExceptions, report, signals } from "~/src/shared/report.ts";
import {
  defined,
  listOf,
  oneOf,
  recordOf,
  type UnknownRecord as Fields,
} from "~/src/shared/unknown-values.ts";

const dayMs = 86_400_000;
const oldestMs = 30 * dayMs;
const sentPerPass = 20;
const sendLimitMs = 30_000;

/** What a pass depends on besides the files. */
interface Surroundings {
  readonly post: (
    url: string,
    request: RequestInit & { readonly body: string },
  ) => Promise<{ readonly status: number }>;
  readonly now: () => number;
}

/**
 * Sends the crashes that macOS wrote down for our outside programs since the last pass, each once. Crashes that
 * couldn't be sent, and reports that may still be half written, wait for the next pass.
 */
export async function forwardCrashLogs(
  settings: CrashLogSettings,
  data: string,
  log: Log,
  surroundings: Surroundings,
): Promise<void> {
  const record = join(data, "crash-logs.json");
  const done = new Set(await readRecord(record));
  const listed = (await readdir(settings.dir).catch(() => [])).filter((name) =>
    /^(zmd|ZumoHost|ZumoFileSystem)[-_.].*\.ips$/.test(name),
  );
  let count = 0;
  for (const name of listed) {
    if (done.has(name) || count >= sentPerPass) continue;
    const crash = await readCrash(join(settings.dir, name), settings, surroundings.now());
    if (crash === "unfinished") continue;
    const project = crash && settings.projects[crash.program];
    if (crash && project) {
      if (!(await send(project, crash.event, surroundings))) continue;
      count += 1;
    }
    done.add(name);
  }
  await writePrivate(record, JSON.stringify({ read: listed.filter((name) => done.has(name)) }));
  if (count > 0) void log("crash-logs:sent", { count });
}

interface Crash {
  readonly program: string;
  readonly event: Fields;
}

async function readCrash(
  file: string,
  { own, bundle }: CrashLogSettings,
  now: number,
): Promise<Crash | "unfinished" | undefined> {
  const changed = await stat(file).then(
    ({ mtimeMs }) => mtimeMs,
    () => undefined,
  );
  if (changed === undefined || now - changed >= oldestMs) return undefined;
  try {
    return crashEvent(await readFile(file, "utf8"), own, bundle);
  } catch {
    return Math.abs(now - changed) <= dayMs ? "unfinished" : undefined;
  }
}

/** The report of a crash of one of this bundle's outside programs; it throws when the text can't be read. */
function crashEvent(text: string, own: OwnFacts, bundle: string): Crash | undefined {
  const end = text.indexOf("\n");
  if (end < 0) throw new Error("the crash log has no body");
  const header = recordOf(JSON.parse(text.slice(0, end)));
  const body = recordOf(JSON.parse(text.slice(end)));
  const program = oneOf(outsidePrograms, body["procName"] ?? header["name"]);
  if (header["bug_type"] !== "309" || !program || !isOurs(body["procPath"], bundle)) return undefined;

  const images = list(body["usedImages"]);
  const exceptionType = oneOf(machExceptions, recordOf(body["exception"])["type"]);
  const signal = oneOf(signals, recordOf(body["exception"])["signal"]);
  const event = {
    event_id: String(header["incident_id"] ?? body["incident"])
      .replaceAll("-", "")
      .toLowerCase(),
    timestamp: seconds(body["captureTime"] ?? header["timestamp"]),
    platform: "native",
    level: "fatal",
    release: program === "zmd" ? zmdRelease(header, body) : undefined,
    tags: {
      process: program,
      "process.version":
        recordOf(body["bundleInfo"])["CFBundleShortVersionString"] ?? header["app_version"] ?? "",
    },
    exception: {
      values: [
        {
          type: exceptionType ?? "crash",
          mechanism: {
            type: "mach",
            handled: false,
            synthetic: true,
            meta: defined({
              mach_exception: exceptionType && { name: exceptionType },
              signal: signal && { name: signal },
            }),
          },
          stacktrace: { frames: crashedFrames(body, images) },
        },
      ],
    },
    debug_meta: { images: images.flatMap(debugImage) },
  };
  return { program, event: report(event, own) };
}

function isOurs(path: unknown, bundle: string): boolean {
  if (typeof path !== "string" || !isPlainPath(path)) return false;
  const contents = `${bundle}/Contents/`;
  return (
    path === `${contents}MacOS/zmd` ||
    path.startsWith(`${contents}Helpers/ZumoHost.app/`) ||
    path.startsWith(`${contents}Extensions/ZumoFileSystem.appex/`)
  );
}

/** The crashed thread's frames, the crashing one last. */
function crashedFrames(body: Fields, images: readonly Fields[]): readonly Fields[] {
  const threads = list(body["threads"]);
  const crashed =
    threads.find(({ triggered }) => triggered === true) ?? threads[Number(body["faultingThread"] ?? 0)];
  return list(crashed?.["frames"])
    .flatMap(({ imageIndex, imageOffset, symbol }) => {
      const base = images[Number(imageIndex)]?.["base"];
      if (!Number.isInteger(base) || !Number.isInteger(imageOffset)) return [];
      const address = BigInt(base as number) + BigInt(imageOffset as number);
      return [defined({ instruction_addr: `0x${address.toString(16)}`, function: symbol })];
    })
    .toReversed();
}

function debugImage({ uuid, base, size, path, name, arch }: Fields): readonly Fields[] {
  if (!uuid || !Number.isInteger(base)) return [];
  return [
    {
      type: "macho",
      debug_id: uuid,
      image_addr: `0x${(base as number).toString(16)}`,
      image_size: size,
      code_file: path ?? name,
      arch,
    },
  ];
}

function seconds(time: unknown): number | undefined {
  const parts = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d)(\.\d+)? ([+-]\d\d)(\d\d)$/.exec(String(time));
  if (!parts) return undefined;
  const [, day, clock, fraction = ".0", hours, minutes] = parts;
  const whole = Date.parse(`${day}T${clock}${hours}:${minutes}`) / 1000;
  return Number.isNaN(whole) ? undefined : whole + Number(`0${fraction}`);
}

function zmdRelease(header: Fields, body: Fields): string | undefined {
  const info = recordOf(body["bundleInfo"]);
  const version = info["CFBundleShortVersionString"] ?? header["app_version"];
  const build = info["CFBundleVersion"] ?? header["build_version"];
  if (typeof version !== "string" || version === "") return undefined;
  return `zumo-desktop@${version}${typeof build === "string" && build ? `+${build}` : ""}`;
}

/** Whether the service is done with the event: it took it, or will never take it. */
async function send(dsn: string, event: Fields, { post, now }: Surroundings): Promise<boolean> {
  const { protocol, host, pathname, username } = new URL(dsn);
  const body = [
    { event_id: event["event_id"], sent_at: new Date(now()).toISOString() },
    { type: "event" },
    event,
  ].map((part) => JSON.stringify(part));
  try {
    const { status } = await post(
      `${protocol}//${host}/api${pathname}/envelope/?sentry_key=${username}&sentry_version=7`,
      {
        method: "POST",
        headers: { "content-type": "application/x-sentry-envelope" },
        body: body.join("\n"),
        signal: AbortSignal.timeout(sendLimitMs),
      },
    );
    return status < 500 && status !== 429;
  } catch {
    return false;
  }
}

async function readRecord(file: string): Promise<readonly string[]> {
  try {
    const { read } = recordOf(JSON.parse(await readFile(file, "utf8")));
    return Array.isArray(read) ? read.filter((name) => typeof name === "string") : [];
  } catch {
    return [];
  }
}

function list(value: unknown): readonly Fields[] {
  return listOf(value).map(recordOf);
}
