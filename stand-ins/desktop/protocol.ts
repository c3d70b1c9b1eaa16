/*
 * Keeps the sources and handlers that an app registers by scheme and finds what answers a given
 * address. For a source, `servedFile` picks the most specific route, maps the rest of the path
 * into that route's folder, and gives undefined whenever no regular file inside it results.
 */
import { realpathSync, statSync } from "node:fs";
import { join, sep } from "node:path";
import type { Protocol, ProtocolRoute, ProtocolSource } from "electron";
import { complete } from "./complete.ts";
import { comesBeforeReady, needsReady } from "./readiness.ts";

type Handler = Parameters<Protocol["handle"]>[1];

const sources = new Map<string, ProtocolSource>();
const handlers = new Map<string, Handler>();

export const protocol = complete("protocol", {
  registerSchemesAsPrivileged() {
    comesBeforeReady("protocol.registerSchemesAsPrivileged");
  },
  registerSource(scheme, source) {
    needsReady("protocol.registerSource");
    sources.set(scheme, source);
  },
  handle(scheme, handler) {
    handlers.set(scheme, handler);
  },
} satisfies Partial<Protocol>);

export function handlerOf(url: URL): Handler | undefined {
  return handlers.get(url.protocol.slice(0, -1));
}

export interface ServedFile {
  readonly file: string;
  readonly headers: Readonly<Record<string, string>>;
}

/** The file behind an address of a registered source: never one outside the source's folder. */
export function servedFile(url: URL): ServedFile | undefined {
  const routes = sources.get(url.protocol.slice(0, -1))?.routes ?? [];
  // A route that names a host beats one that doesn't; among equals the longer path wins, so
  // "/own/" goes before the default "/".
  const route = routes
    .filter((one) => matches(one, url))
    .toSorted(
      (a, b) => Number(!!b.match?.host) - Number(!!a.match?.host) || prefix(b).length - prefix(a).length,
    )[0];
  if (!route) return undefined;
  const { root, index = "index.html", headers = {} } = route.source;
  // An empty index turns folder addresses off, while an absent one means "index.html".
  if (url.pathname.endsWith("/") && !index) return undefined;
  try {
    // For "/own/a%20b.js" under "/own/" this leaves "a b.js". Decoding can bring out "../", so the
    // check has to follow on the resolved path.
    const path = decodeURIComponent(url.pathname.slice(prefix(route).length));
    const file = realpathSync(join(root, url.pathname.endsWith("/") ? path + index : path));
    // With the separator added, a neighbour such as "pages-old" doesn't pass for "pages".
    return file.startsWith(realpathSync(root) + sep) && statSync(file).isFile()
      ? { file, headers }
      : undefined;
  } catch {
    return undefined;
  }
}

function prefix(route: ProtocolRoute): string {
  return route.match?.path ?? "/";
}

function matches(route: ProtocolRoute, url: URL): boolean {
  return (route.match?.host ?? url.host).toLowerCase() === url.host && url.pathname.startsWith(prefix(route));
}
