/** The same pages run in the desktop app, as the web portal and as the public site. */

export function isDesktopApp(): boolean {
  return typeof window !== "undefined" && !!window.zumoDesktop;
}

export function isPortalSurface(): boolean {
  return __PORTAL__;
}

/** Whether a session cookie exists, where the surface can tell; the app keeps its session with the engine. */
export function readSessionCookie(): boolean | undefined {
  return undefined;
}
