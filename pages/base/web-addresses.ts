interface WebAddress {
  /** offsets in UTF-16 units */
  readonly from: number;
  readonly to: number;
  readonly href: string;
}

const inside = `[^\\s<>"']`;
/** Marks that end a sentence or a bracket stay outside the address. */
const last = `[^\\s<>"'.,;:!?)\\]]`;
const domain = String.raw`(?:[a-z0-9-]+\.)+(?:com|sh|io|app|dev|co|org|net|ai)(?![a-z0-9-]|\.[a-z0-9])`;
const addressPattern = new RegExp(
  `(?<![@\\w.-])(?:https?://${inside}*${last}|${domain}(?:/${inside}*${last})?)`,
  "gi",
);

/** The web addresses in a plain text, also those written without "https://". */
export function findWebAddresses(text: string): readonly WebAddress[] {
  return [...text.matchAll(addressPattern)].map((match) => ({
    from: match.index,
    to: match.index + match[0].length,
    href: /^https?:/i.test(match[0]) ? match[0] : `https://${match[0]}`,
  }));
}

/** As a browser reads it, so that letters which only look like others show. */
export function outsideAddress(href: string): string {
  // One that begins with "//" takes the scheme of the page around it, and that is the app's own.
  const address = href.startsWith("//") ? `https:${href}` : href;
  return URL.canParse(address) ? new URL(address).href : address;
}
