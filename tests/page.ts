// What pages look for as they load, where no browser runs them. They listen on it, so it stays for the next file.
if (typeof window === "undefined")
  Object.assign(globalThis, {
    window: new EventTarget(),
    // Never finishes loading, which keeps a page from measuring that.
    document: { readyState: "loading" },
    location: { origin: "app://zumo" },
  });
