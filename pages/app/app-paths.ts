/** The routes, besides the public site, that the web portal may open. */
export const portalRoutes: readonly string[] = [
  "/login",
  "/workspaces",
  "/invite",
  "/billing/done",
  "/oauth/authorize",
  "/settings/",
  "/settings/account",
  "/settings/organization/people",
  "/settings/organization/billing",
  "/settings/organization/api-keys",
];

/** Whether a shell frames the page at this path. */
export function isAppPath(path: string, isPortal: boolean): boolean {
  const isUnder = (root: string): boolean => path === root || path.startsWith(`${root}/`);
  if (isPortal) return isUnder("/settings");
  return (
    ["/", "/open", "/dev/runtime"].includes(path) || ["/sessions", "/computers", "/settings"].some(isUnder)
  );
}
