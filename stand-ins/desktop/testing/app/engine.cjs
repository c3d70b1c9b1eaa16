// Sends whatever comes through a port handed over by the parent straight back through it.
process.parentPort.on("message", ({ ports: [port] }) => {
  port.on("message", ({ data }) => port.postMessage(data));
  port.start();
});
