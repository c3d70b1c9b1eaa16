import { loadedLater } from "~/pages/ui/loaded-later.tsx";

// The frames around the pages load apart from the rest, since signing in needs none of their menus and dialogs. Nor does
// it need what goes on in every frame.
export const PortalShell = loadedLater(async () => (await import("./shell/portal-shell.tsx")).PortalShell);
export const WorkShell = loadedLater(async () => (await import("./shell/work-shell.tsx")).WorkShell);
export const PaymentWatch = loadedLater(
  async () => (await import("~/pages/settings/billing/payment-watch.tsx")).PaymentWatch,
);
