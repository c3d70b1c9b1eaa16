import { useSyncExternalStore } from "react";

/** The present day as a date string, also after midnight. */
export function useToday(): string {
  return useSyncExternalStore(followMidnight, readToday, readToday);
}

function readToday(): string {
  return new Date().toDateString();
}

/** A machine that slept over midnight is late with its timer, but shows the page again. */
function followMidnight(listener: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const arm = () => {
    const midnight = new Date();
    midnight.setHours(24, 0, 1, 0);
    timer = setTimeout(() => {
      listener();
      arm();
    }, midnight.getTime() - Date.now());
  };
  arm();
  document.addEventListener("visibilitychange", listener);
  return () => {
    clearTimeout(timer);
    document.removeEventListener("visibilitychange", listener);
  };
}
