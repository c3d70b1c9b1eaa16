/**
 * Keeps what tests look at and call: chosen collects menu ids, and echo resolves with the engine's
 * answer over a port that the first call connects and later ones reuse.
 */
const chosen = (globalThis.chosen = []);
globalThis.bridge.answerMenu((id) => chosen.push(id));

/** Sends a value through the engine and back. */
globalThis.echo = async (value) => {
  const port = (globalThis.port ??= await connect());
  return new Promise((resolve) => {
    port.addEventListener("message", (event) => resolve(event.data), { once: true });
    port.postMessage(value);
  });
};

function connect() {
  globalThis.bridge.connect();
  return new Promise((resolve) =>
    addEventListener(
      "message",
      ({ origin, ports: [port] }) => {
        if (origin !== "app://zumo") throw new Error(`port from ${origin}`);
        // A closed port is forgotten, so the next echo connects a new one.
        port.addEventListener("close", () => (globalThis.port = undefined));
        port.start();
        resolve(port);
      },
      { once: true },
    ),
  );
}
