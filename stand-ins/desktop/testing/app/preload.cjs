/**
 * Links the main process and the page: ports go on as window messages for the given origin alone,
 * and menu ids to the function last set through answerMenu.
 */
const { contextBridge, ipcRenderer } = require("electron");
const origin = process.argv.find((one) => one.startsWith("--origin=")).slice("--origin=".length);
let run = () => {};
ipcRenderer.on("port", (event) => window.postMessage("port", origin, event.ports));
ipcRenderer.on("menu", (_, { id }) => run(id));
contextBridge.exposeInMainWorld("bridge", {
  platform: process.platform,
  connect: () => ipcRenderer.send("connect"),
  answerMenu: (next) => {
    run = next;
  },
});
