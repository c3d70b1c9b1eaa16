const longestWaitMs = 3000;

/** Resolves when the element is there, or when it takes too long. */
export function appearance(container: Element, selector: string): Promise<void> {
  return new Promise((resolve) => {
    const done = () => {
      clearTimeout(timer);
      changes.disconnect();
      resolve();
    };
    const timer = setTimeout(done, longestWaitMs);
    const look = () => {
      if (container.querySelector(selector)) done();
    };
    const changes = new MutationObserver(look);
    changes.observe(container, { childList: true, subtree: true });
    look();
  });
}
