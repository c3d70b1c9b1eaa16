import { useState } from "react";
import { useNetworkReturn } from "~/pages/api/use-network-return.ts";

interface Renewal {
  readonly at: number;
  readonly isUnderWay: boolean;
}

/** Whatever fails under an address as new as this can't be shown at all. */
const newMs = 60_000;
const noRenewal: Renewal = { at: -Infinity, isUnderWay: false };

/**
 * The address of what is shown or played. The service signs another one whenever it is asked, with which a video would
 * begin anew, and each holds for some time only: so the first stays until it fails, and a new one takes its place.
 */
export function useSteadyAddress(
  item: string,
  url: string | undefined,
  renew: (() => Promise<unknown>) | undefined,
) {
  const [kept, setKept] = useState({ item, url });
  const [failed, setFailed] = useState<string>();
  const [renewal, setRenewal] = useState(noRenewal);
  useNetworkReturn(() => {
    if (renewal.isUnderWay) return;
    setFailed(undefined);
    setRenewal(noRenewal);
  });
  const isOver = kept.item !== item || !kept.url || kept.url === failed;
  const src = isOver ? url : kept.url;
  if (kept.item !== item || kept.url !== src) setKept({ item, url: src });
  return {
    src,
    /** It can't be shown, under a new address either. */
    isBroken: !!src && src === failed && !renewal.isUnderWay,
    onError: (): void => {
      setFailed(src);
      if (!renew || src !== url || Date.now() - renewal.at < newMs) return;
      setRenewal({ at: Date.now(), isUnderWay: true });
      void renew().finally(() => setRenewal((current) => ({ ...current, isUnderWay: false })));
    },
  };
}
