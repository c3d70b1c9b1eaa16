/** Whether an address leads to the machine that the app runs on. */
export function isOnThisMachine(address: string): boolean {
  return URL.canParse(address) && ["127.0.0.1", "localhost"].includes(new URL(address).hostname);
}
