/** They would run code here, or read what is on this device. */
const unsafeSchemes: ReadonlySet<string> = new Set([
  "about:",
  "blob:",
  "data:",
  "file:",
  "filesystem:",
  "javascript:",
  "vbscript:",
  "view-source:",
]);

/** Whether a program may be gone back to at this address, be it a website, a server on this device or an app. */
export function isReturnAddress(address: string): boolean {
  return URL.canParse(address) && !unsafeSchemes.has(new URL(address).protocol);
}
