import { loadedLater } from "~/pages/ui/loaded-later.tsx";

// The frames around the pages load apart from the rest, since signing in needs none of their menus and dialogs.
export const PortalShell = loadedLater(async () => (await import("./shell/portal-shell.tsx")).PortalShell);
export const WorkShell = loadedLater(async () => (await import("./shell/work-shell.tsx")).WorkShell);
