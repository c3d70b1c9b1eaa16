import { abortableFetch } from "~/packages/engine/abortable-fetch.ts";

/**
 * The network as this Mac has it: the framework's `fetch` knows a company's proxy and certificates, which Node's
 * doesn't. Node's is left with what the other can't do: show a redirect instead of following it, and hold more than
 * six connections to a server without encryption, as one on this machine is.
 */
export function systemFetch(framework: typeof fetch): typeof fetch {
  return abortableFetch((address, options) => {
    const isNodes = options?.redirect === "manual" || addressOf(address).startsWith("http:");
    // No answer may make the app somebody else than its headers say.
    return isNodes ? fetch(address, options) : framework(address, { ...options, credentials: "omit" });
  });
}

function addressOf(address: Parameters<typeof fetch>[0]): string {
  return address instanceof Request ? address.url : String(address);
}
