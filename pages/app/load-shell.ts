import type { ComponentType, ReactNode } from "react";

interface LoadedShell {
  readonly default: ComponentType<{ readonly children: ReactNode }>;
}

export async function loadPortalShell(): Promise<LoadedShell> {
  return { default: (await import("./shell/portal-shell.tsx")).PortalShell };
}

export async function loadWorkShell(): Promise<LoadedShell> {
  return { default: (await import("./shell/work-shell.tsx")).WorkShell };
}
