import { useRouterState } from "@tanstack/react-router";
import { useEffect, useRef, useState } from "react";

/** Says which page has opened. The first one is read out together with its window. */
export function PageName() {
  const address = useRouterState({
    select: ({ resolvedLocation: at }) => at && `${at.pathname} ${at.search.space ?? ""}`,
  });
  const last = useRef(address);
  const [opened, setOpened] = useState<{ readonly address: string; readonly name: string }>();
  useEffect(() => {
    const isFirst = last.current === undefined;
    last.current = address;
    if (isFirst || address === undefined) return undefined;
    const tell = (): void => {
      const name = document.querySelector("h1")?.textContent;
      if (!name) return;
      setOpened({ address, name });
      changes.disconnect();
    };
    // A page that is still loading has no heading yet.
    const changes = new MutationObserver(tell);
    changes.observe(document.body, { childList: true, subtree: true });
    tell();
    return () => changes.disconnect();
  }, [address]);
  return (
    <p aria-live="polite" className="sr-only">
      {opened?.address === address && opened?.name}
    </p>
  );
}
