let isReady = false;

export function becomeReady(): void {
  isReady = true;
}

/** Most of the framework can be used only once the app is ready. */
export function needsReady(part: string): void {
  if (!isReady) throw new Error(`${part} can only be used after the app is ready`);
}

/** What the browser starts with has to be there first. */
export function comesBeforeReady(part: string): void {
  if (isReady) throw new Error(`${part} can only be used before the app is ready`);
}
