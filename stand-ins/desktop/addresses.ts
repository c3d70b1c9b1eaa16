// Stock Chromium can't give pages an origin of the app's own scheme. The pages are served under names that
// lead to this machine instead, and addresses are exchanged where they cross between the app and Chromium.

/** Addresses as Chromium sees them, in any text that goes to it. */
export function toBrowser(text: string): string {
  return text.replace(/app:\/\/(zumo|frame)(?![\w.-])/g, "http://$1.localhost");
}

/** An address or origin as the app sees it. */
export function fromBrowser(address: string): string {
  return address.replace(/^http:\/\/(zumo|frame)\.localhost(?=$|[/?#])/, "app://$1");
}
