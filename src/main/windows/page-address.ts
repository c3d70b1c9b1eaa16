import { packagedOrigin } from "~/packages/agreed/page-messages.ts";

/** What the rules need of a frame; the framework's frames have it. */
export interface Frame {
  readonly top: Frame | null;
  readonly url: string;
  readonly detached: boolean;
  isDestroyed(): boolean;
}

/** Whether an address belongs to the app's own pages, served from `origin`. */
export function ours(address: string, origin: string): boolean {
  if (!URL.canParse(address)) return false;
  const url = new URL(address);
  // The packaged scheme has no origin of its own outside the browser, so its parts are compared.
  return origin === packagedOrigin ? url.protocol === "app:" && url.host === "zumo" : url.origin === origin;
}

/** Only the top frame of one of the app's own pages may speak to the main process. */
export function trusted<F extends Frame>(frame: F | null | undefined, origin: string): frame is F {
  return Boolean(frame && !frame.isDestroyed() && frame.top === frame && ours(frame.url, origin));
}

/** The address that shows the path of `address` as a route of the app. */
export function routeAddress(address: string, origin: string): string {
  const { pathname, search, hash } = new URL(address);
  return `${origin}${origin === packagedOrigin ? "/#" : ""}${pathname}${search}${hash}`;
}

/** Where a page's wish to go to `address` leads. */
export function destinationOf(
  address: string,
  origin: string,
): "allowed" | "outside" | "nowhere" | "app route" {
  if (!ours(address, origin)) return "outside";
  const { pathname } = new URL(address);
  if (pathname === "/" || origin !== packagedOrigin) return "allowed";
  return pathname.startsWith("/_api/") ? "nowhere" : "app route";
}

/**
 * Web and mail addresses may leave the app. A service on this machine answers without encryption, so the
 * pages that the configured service names may leave it too.
 */
export function opensOutside(address: string, api: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, origin } = new URL(address);
  return ["https:", "mailto:"].includes(protocol) || origin === api;
}

export interface PermissionDetails {
  readonly isMainFrame?: boolean;
  /** Of a request. */
  readonly mediaTypes?: readonly string[];
  /** Of a check. */
  readonly mediaType?: string;
  readonly fileAccessType?: string;
  readonly isDirectory?: boolean;
}

/**
 * Decides both a page's requests for a permission and the checks whether it has one. The machine itself is open to
 * pages only while their service runs on it.
 */
export function permitted(
  permission: string,
  isOurs: boolean,
  details: PermissionDetails,
  isServedHere: boolean,
): boolean {
  if (!isOurs) return false;
  if (permission === "fileSystem") return details.fileAccessType === "writable" && !details.isDirectory;
  if (!details.isMainFrame) return false;
  switch (permission) {
    case "media": {
      const types = details.mediaTypes ?? [details.mediaType];
      return types.length > 0 && types.every((type) => type === "audio");
    }
    case "notifications":
    case "fullscreen":
    case "clipboard-sanitized-write":
      return true;
    case "loopback-network":
    case "local-network":
    case "local-network-access":
      return isServedHere;
    default:
      return false;
  }
}
