import { focusManager } from "@tanstack/react-query";
import { useEffect, useState, useSyncExternalStore } from "react";
import { repeatWhenLost } from "~/pages/api/repeat.ts";
import { useNetworkReturn } from "~/pages/api/use-network-return.ts";
import { useLatest } from "~/pages/base/use-latest.ts";

interface SteadyFile {
  /** What is shown or played. Another one begins anew. */
  readonly item: string;
  readonly url: string | undefined;
  /** Asks for a new address. Without it, the latest `url` is taken for one. */
  readonly renew?: (() => Promise<string | undefined>) | undefined;
  /** It can be seen. Nothing is asked for while it can't. */
  readonly isInView?: boolean;
}

interface Address extends Pick<SteadyFile, "item" | "url"> {
  readonly state: "good" | "lost" | "broken";
  /** When it took the place of one that failed. */
  readonly renewedAt?: number;
}

/** A file that fails so soon under an address that was found for it had its bytes there. */
const triedAnewMs = 60_000;

/**
 * The address of what is shown or played. The service signs another one whenever it is asked, with which a video would
 * begin anew, and each holds for some time only: so the first stays until it fails. Then a new one is looked for until the
 * file's bytes can be had under it. Only a file that has its bytes, and fails under a new address as well, is broken.
 */
export function useSteadyAddress({ item, url, renew, isInView = true }: SteadyFile) {
  const [address, setAddress] = useState<Address>({ item, url, state: "good" });
  if (address.item !== item || (!address.url && url)) setAddress({ item, url, state: "good" });
  const mayAsk = useSyncExternalStore(followWindow, isWindowShown) && isInView;
  const isLost = address.state === "lost";
  const lost = isLost && mayAsk ? address : undefined;
  const latest = useLatest({ url, renew });
  useEffect(() => {
    if (!lost) return undefined;
    const end = new AbortController();
    const nextAddress = async () => (latest.current.renew ? latest.current.renew() : latest.current.url);
    findBytes(nextAddress, end.signal).then(
      (found) => setAddress({ ...lost, url: found, state: "good", renewedAt: Date.now() }),
      () => undefined,
    );
    return () => end.abort();
  }, [lost, latest]);
  // Begins the search anew, without its long waits.
  useNetworkReturn(() => setAddress((current) => ({ ...current })));

  const become = (state: Address["state"]): void =>
    setAddress((current) =>
      current.url === address.url && current.state !== state ? { ...current, state } : current,
    );
  const fail = async (): Promise<void> => {
    const { url: failed = "", renewedAt = -Infinity } = address;
    const isTriedAnew = Date.now() - renewedAt < triedAnewMs;
    become(isTriedAnew && mayAsk && (await hasBytes(failed)) ? "broken" : "lost");
  };
  return {
    src: address.url,
    /** It has failed, and is looked for. */
    isLost,
    isBroken: address.state === "broken",
    onError: () => void fail(),
    /** For whoever knows that it was the bytes. */
    onLost: () => become("lost"),
  };
}

const isWindowShown = (): boolean => focusManager.isFocused();
const followWindow = (listener: () => void): (() => void) => focusManager.subscribe(listener);

/** Asks for new addresses, with the waits of other calls, until the file's bytes are there. */
function findBytes(nextAddress: () => Promise<string | undefined>, signal: AbortSignal): Promise<string> {
  const find = async (): Promise<string> => {
    const url = await nextAddress();
    if (!url || !(await hasBytes(url, signal))) throw new TypeError("The bytes can't be had.");
    // Should it be the same as before, it is loaded again all the same.
    return `${url}#${Date.now()}`;
  };
  return repeatWhenLost(find, { signal, patienceMs: Infinity });
}

/** Pictures and videos don't say why they failed, but a request for the first byte does. An empty file has none. */
async function hasBytes(url: string, signal?: AbortSignal): Promise<boolean> {
  const headers = { range: "bytes=0-0" };
  const answer = await fetch(url, { headers, cache: "no-store", credentials: "omit", signal }).catch(
    () => undefined,
  );
  // Whoever doesn't know of ranges would send everything.
  void answer?.body?.cancel();
  return answer !== undefined && (answer.ok || answer.status === 416);
}
