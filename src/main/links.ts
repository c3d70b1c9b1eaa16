const longestLinkBytes = 4096;

/** Whether the app takes a link: one of its own schemes, and no longer than any link it makes. */
export function acceptsLink(link: string, extraScheme: string): boolean {
  const schemes = ["zumo", "zmfs", ...(extraScheme ? [extraScheme.toLowerCase()] : [])];
  const text = link.toLowerCase();
  return (
    schemes.some((scheme) => text.startsWith(`${scheme}://`)) && Buffer.byteLength(link) <= longestLinkBytes
  );
}
