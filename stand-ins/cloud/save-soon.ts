const saveDelayMs = 200;

interface Saving {
  readonly changed: () => void;
  readonly close: () => void;
}

/** Writes soon after a change; many changes in a row make one write. */
export function saveSoon(write: () => void): Saving {
  let timer: NodeJS.Timeout | undefined;
  let isClosed = false;
  const save = () => {
    clearTimeout(timer);
    timer = undefined;
    write();
  };
  return {
    // What is still at work after the end is left: the folder may be gone by now, or belong to the next run.
    changed: () => {
      if (!isClosed) timer ??= setTimeout(save, saveDelayMs);
    },
    close: () => {
      isClosed = true;
      save();
    },
  };
}
