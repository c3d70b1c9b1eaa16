/** How long a document may be, in bytes. What agents read at every start is kept short. */
export function documentLimit(path: string): number {
  return /\/(?:ZUMO|MEMORY)\.md$/.test(path) ? 16_384 : 65_536;
}

export function byteLength(text: string): number {
  return new TextEncoder().encode(text).length;
}
