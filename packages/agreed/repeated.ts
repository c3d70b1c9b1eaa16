import { ConnectError } from "@connectrpc/connect";

const header = "x-zumo-repeated";

/** Tells whoever made a call that it was sent more than once, and that an earlier time may have got through. */
export function markRepeated(failure: ConnectError): void {
  failure.metadata.set(header, "1");
}

export function wasRepeated(error: unknown): boolean {
  return error instanceof ConnectError && error.metadata.has(header);
}
