/*
 * Builds the event that is sent by picking single members out of the one the reporting client
 * made. `report` hands exceptions, frames, images and the message to a helper each, and these read
 * every value through a check that gives undefined for whatever doesn't fit. `defined` then drops
 * such members, so bad input makes a report smaller and doesn't make it fail. The lists and
 * patterns at the top decide what passes: widening one lets more out. Facts about the system, the
 * device and the app come from `own`, not from the event.
 */
import { binaryName, codePath, outsidePrograms } from "./binaries.ts";
import type { OwnFacts } from "./engine-messages.ts";
import {
  boolean,
  defined,
  isRecord,
  number,
  oneOf,
  recordOf,
  shaped,
  type UnknownRecord as Fields,
} from "./unknown-values.ts";

/**
 * Rebuilds crash reports from nothing: a value leaves this Mac only when it is asked for by name here and has
 * the expected shape or stands on a list. What a report says besides that, it may say about the person.
 */

const codeName = /^[A-Za-z0-9_$.<>?[\]]{1,200}$/;
export const eventId = /^[0-9a-f]{32}$/;
const version = /^\d+(\.\d+){1,3}$/;
const hex = /^(0x)?[0-9A-Fa-f]{1,40}$/;
/**
 * Leaves room for 32 bare digits, for the 36 characters of a UUID with dashes, and for a few
 * digits appended to either.
 */
const debugId = /^[0-9A-Fa-f-]{32,40}$/;
const mechanismType = /^[A-Za-z0-9_.-]{1,100}$/;
const mechanismSource = /^[A-Za-z0-9_.[\]]{1,100}$/;
/**
 * Takes a version such as 1.0.0, or 1.0.0+401 with its build. A suffix after a dash fails, and
 * `report` then uses `own.release`.
 */
const ownRelease = /^zumo-desktop@\d+\.\d+\.\d+(\+\d+(\.\d+){0,2})?$/;
const processVersion = /^\d+(\.\d+){0,3}(\+\d+(\.\d+){0,2})?$/;

export const machExceptions = [
  "EXC_BAD_ACCESS",
  "EXC_BAD_INSTRUCTION",
  "EXC_ARITHMETIC",
  "EXC_EMULATION",
  "EXC_SOFTWARE",
  "EXC_BREAKPOINT",
  "EXC_SYSCALL",
  "EXC_MACH_SYSCALL",
  "EXC_RPC_ALERT",
  "EXC_CRASH",
  "EXC_RESOURCE",
  "EXC_GUARD",
  "EXC_CORPSE_NOTIFY",
];

export const signals = (
  "SIGHUP SIGINT SIGQUIT SIGILL SIGTRAP SIGABRT SIGEMT SIGFPE SIGKILL SIGBUS SIGSEGV SIGSYS SIGPIPE SIGALRM " +
  "SIGTERM SIGURG SIGSTOP SIGTSTP SIGCONT SIGCHLD SIGTTIN SIGTTOU SIGIO SIGXCPU SIGXFSZ SIGVTALRM SIGPROF " +
  "SIGWINCH SIGINFO SIGUSR1 SIGUSR2"
).split(" ");

/**
 * Serves both the `event.process` tag and the first quoted word of a message. Comparison is exact,
 * so "gpu" and "GPU" each need their entry.
 */
const processKinds = [
  "browser",
  "renderer",
  "utility",
  "gpu",
  "unknown",
  "Browser",
  "Tab",
  "Utility",
  "Zygote",
  "Sandbox helper",
  "GPU",
  "Pepper Plugin",
  "Pepper Plugin Broker",
  "Unknown",
];

const exitReasons = [
  "clean-exit",
  "abnormal-exit",
  "killed",
  "crashed",
  "oom",
  "launch-failed",
  "integrity-failure",
  "memory-eviction",
];

/**
 * `report` walks through these keys and not through the event's tags, so a tag without a rule
 * can't get out, not even by its name.
 */
const tagRules: Readonly<Record<string, (value: unknown) => unknown>> = {
  "event.origin": (value) => oneOf(["electron"], value),
  "event.environment": (value) => oneOf(["javascript", "native"], value),
  "event.process": (value) => oneOf(processKinds, value),
  "exit.reason": (value) => oneOf(exitReasons, value),
  process: (value) => oneOf(outsidePrograms, value),
  "process.version": (value) => shaped(processVersion, value),
};

/** The event to send in place of the one the reporting client made. */
export function report(input: unknown, own: OwnFacts): Fields {
  const event = recordOf(input);
  // `list` gives undefined, not an empty list, when there are no exceptions. That difference
  // decides below whether `exception` is left out and `message` is looked at; an empty array still
  // counts as present.
  const exceptions = list(recordOf(event.exception).values);
  const images = list(recordOf(event.debug_meta).images);
  // Decides which images stay: a native event keeps those that aren't source maps, any other event
  // keeps only source maps. For a "macho" image in a native event the filter compares false with
  // true, and the image stays.
  const native = event.platform === "native";
  // `defined` looks at one level only, which is why the tags and the helpers below call it for
  // their own members.
  return defined({
    event_id: shaped(eventId, event.event_id),
    timestamp: number(event.timestamp),
    platform: oneOf(["javascript", "node", "native"], event.platform),
    level: oneOf(["fatal", "error", "warning", "log", "info", "debug"], event.level),
    release: shaped(ownRelease, event.release) ?? own.release,
    environment: own.environment,
    sdk: {
      name: "sentry.javascript.electron",
      version: shaped(version, recordOf(event.sdk).version) ?? "",
    },
    exception: exceptions && { values: exceptions.map(exception) },
    message: exceptions || native ? undefined : message(event),
    debug_meta: images && {
      images: images
        .map(recordOf)
        .filter(({ type }) => (type === "sourcemap") !== native)
        .map(image),
    },
    contexts: {
      os: own.os,
      device: own.device,
      app: own.app,
      runtime: runtime(recordOf(recordOf(event.contexts).runtime)),
    },
    tags: defined(
      Object.fromEntries(
        Object.entries(tagRules).map(([key, rule]) => [key, rule(recordOf(event.tags)[key])]),
      ),
    ),
  });
}

/** The reporting client's settings in the main process and the engine: collect nothing, follow nobody. */
export const privately = {
  dataCollection: {
    userInfo: false,
    cookies: false,
    httpHeaders: false,
    httpBodies: [],
    urlQueryParams: false,
    graphQL: { document: false, variables: false },
    genAI: { inputs: false, outputs: false },
    databaseQueryData: false,
    stackFrameVariables: false,
  },
  tracePropagationTargets: [],
  maxBreadcrumbs: 0,
  sendClientReports: false,
};

/**
 * An error's text may quote anything, such as a file name or an input, so `value` is always sent
 * empty. A type that doesn't look like a name in code, for instance one with a space, becomes
 * "Error".
 */
function exception(input: unknown): Fields {
  const { type, mechanism, stacktrace } = recordOf(input);
  const frames = list(recordOf(stacktrace).frames);
  return defined({
    type: shaped(codeName, type) ?? "Error",
    value: "",
    mechanism: isRecord(mechanism) ? mechanismOf(mechanism) : undefined,
    stacktrace: frames && { frames: frames.map(frame) },
  });
}

function mechanismOf(input: Fields): Fields {
  return defined({
    type: shaped(mechanismType, input.type) ?? "generic",
    handled: boolean(input.handled),
    synthetic: boolean(input.synthetic),
    is_exception_group: boolean(input.is_exception_group),
    source: shaped(mechanismSource, input.source),
    exception_id: number(input.exception_id),
    parent_id: number(input.parent_id),
    meta: machMeta(recordOf(input.meta)),
  });
}

/**
 * Keeps only the names of the signal and the Mach exception. With neither known it returns
 * undefined, so that no empty `meta` is sent.
 */
function machMeta(meta: Fields): Fields | undefined {
  const signal = oneOf(signals, recordOf(meta.signal).name);
  const exceptionName = oneOf(machExceptions, recordOf(meta.mach_exception).name);
  if (!signal && !exceptionName) return undefined;
  return defined({
    signal: signal && { name: signal },
    mach_exception: exceptionName && { name: exceptionName },
  });
}

function frame(input: unknown): Fields {
  const given = recordOf(input);
  // A result that starts with "[path]" means the real path was hidden. The module is then dropped
  // as well, because it can be the file's name without its extension.
  const filename = codePath(given.filename);
  return defined({
    function: shaped(codeName, given.function),
    module: filename?.startsWith("[path]") ? undefined : shaped(codeName, given.module),
    filename,
    abs_path: codePath(given.abs_path),
    lineno: number(given.lineno),
    colno: number(given.colno),
    in_app: boolean(given.in_app),
    instruction_addr: shaped(hex, given.instruction_addr),
  });
}

/**
 * A source map's file is a script and goes through `codePath`; a loaded binary is reduced to a
 * name by `binaryName`. The addresses and ids stay, as frames can't be matched to their binary
 * without them.
 */
function image(given: Fields): Fields {
  return defined({
    type: oneOf(["sourcemap", "macho", "elf", "pe"], given.type),
    debug_id: shaped(debugId, given.debug_id),
    code_id: shaped(hex, given.code_id),
    image_addr: shaped(hex, given.image_addr),
    image_vmaddr: shaped(hex, given.image_vmaddr),
    image_size: number(given.image_size),
    arch: oneOf(["arm64", "arm64e", "x86_64"], given.arch),
    code_file: given.type === "sourcemap" ? codePath(given.code_file) : binaryName(given.code_file),
  });
}

/**
 * The pattern is anchored at both ends, so extra words before or after the sentence lead to
 * "redacted". For 'GPU' and 'crashed' both captured words are on their lists, and the matched
 * sentence is returned unchanged.
 */
function message(event: Fields): string {
  const text = recordOf(event.logentry).message ?? event.message;
  const ended =
    typeof text === "string" && /^'([A-Za-z0-9_ ]+)' process exited with '([A-Za-z0-9_-]+)'$/.exec(text);
  return ended && processKinds.includes(ended[1]!) && exitReasons.includes(ended[2]!) ? ended[0] : "redacted";
}

function runtime(given: Fields): Fields | undefined {
  const kept = defined({
    name: oneOf(["Electron", "Chrome", "Node"], given.name),
    version: shaped(version, given.version),
  });
  // Without a known name or version the runtime is undefined and not an empty object.
  return Object.keys(kept).length ? kept : undefined;
}

function list(value: unknown): readonly unknown[] | undefined {
  return Array.isArray(value) ? value : undefined;
}
