// Sends back whatever comes through the port it was given.
process.parentPort.on("message", ({ ports: [port] }) => {
  port.on("message", ({ data }) => port.postMessage(data));
  port.start();
});
