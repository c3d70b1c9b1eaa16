// Preloaded into the app's processes on machines without the tools of macOS: starts the stand-ins in their
// place. The app itself goes on naming the real ones.
const { ChildProcess } = require("node:child_process");
const path = require("node:path");

const tools = new Set([
  "/usr/bin/codesign",
  "/usr/bin/ditto",
  "/usr/bin/xattr",
  "/sbin/mount",
  "/usr/bin/hdiutil",
  "/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister",
  "/usr/bin/pluginkit",
  "/usr/bin/plutil",
  "/usr/bin/open",
  "/bin/launchctl",
  "/usr/sbin/ioreg",
  "/usr/sbin/scutil",
]);
const played = (program) =>
  tools.has(program) ? path.join(__dirname, "bin", path.basename(program)) : program;

const { spawn } = ChildProcess.prototype;
ChildProcess.prototype.spawn = function (options) {
  return spawn.call(this, { ...options, file: played(options.file), args: options.args.map(played) });
};
