/*
 * Answers the command lines of macOS tools from two sources: real bundles and archives on disk,
 * and the state in the `mac` folder. playTool picks the handler by file name and hands back a
 * partial result, which macTools turns into a resolved or rejected promise. Handlers read the
 * state afresh on each run and change it through changeMac, so one run sees what an earlier one
 * did, even from another process. Signature checks rest on the seal that bundle.ts computes.
 */
import { spawn } from "node:child_process";
import {
  cpSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { basename, dirname, join } from "node:path";
import { unzipSync } from "fflate";
import { runTool, type RunTool, type ToolOutput } from "~/src/shared/tools.ts";
import { allowAgents, launchctl } from "./agents.ts";
import { plistValue, quarantineMark, readOnlyFiles, seal, signatureOf, strayLinks } from "./bundle.ts";
import { changeMac, readMac } from "./state.ts";

/**
 * A field left out means success or no output: status 0, empty stdout, empty stderr.
 */
type Result = Partial<ToolOutput> & { readonly status?: number };
type Tool = (args: readonly string[], mac: string) => Result;

/** The tools of macOS by their file names, printing what the real ones print. */
const tools: Readonly<Record<string, Tool>> = {
  // The bundle is the last argument in both uses; whatever doesn't start with --display is taken
  // as a verification.
  codesign: (args) => (args[0] === "--display" ? displaySignature(args.at(-1)!) : verifySignature(args)),
  // Extraction reads the third and fourth arguments, so one flag stands between -x and the
  // archive: `-x -k archive folder`. A copy has its two paths first, with no flags before them.
  ditto: (args) => (args[0] === "-x" ? extract(args[2]!, args[3]!) : copy(args[0]!, args[1]!)),
  xattr: quarantine,
  mount: (_, mac) => ({ stdout: mountTable(mac) }),
  hdiutil: (args, mac) => (args[0] === "info" ? { stdout: imageList(mac) } : detach(args, mac)),
  lsregister: (args, mac) => (args[0] === "-dump" ? { stdout: appRegistry(mac) } : unregister(args[1]!, mac)),
  pluginkit: (args, mac) => ({ stdout: extensionRegistry(args.at(-1)!, mac) }),
  plutil,
  // A lone argument is an address to show; with more of them, flags are present and a bundle is to
  // be started.
  open: (args, mac) => (args.length === 1 ? show(args[0]!, mac) : open(args)),
  launchctl,
};

/** Runs the tools of a Mac whose registries and disk images are kept in `mac`; the files they touch are real. */
export function macTools(mac: string): RunTool {
  return async (program, args, limits) => {
    // A played tool runs synchronously, so this is the one moment at which an abort can still keep
    // it from changing anything.
    limits?.signal?.throwIfAborted();
    const result = playTool(program, args, mac);
    if (!result) return runTool(program, args, limits);
    const { status = 0, stdout = "", stderr = "" } = result;
    if (status === 0) return { stdout, stderr };
    // A failed tool rejects with its status as `code` and both outputs on the error; a requirement
    // that isn't met, for example, arrives as code 3.
    throw Object.assign(new Error(`Command failed: ${program} ${args.join(" ")}\n${stderr}`), {
      code: status,
      stdout,
      stderr,
    });
  };
}

/** One run of a tool, or nothing when the program is no tool of macOS alone. */
export function playTool(program: string, args: readonly string[], mac: string): Result | undefined {
  // Only the file name counts: "/usr/bin/ditto" and "ditto" reach the same handler.
  return tools[basename(program)]?.(args, mac);
}

function displaySignature(bundle: string): Result {
  const signature = signatureOf(bundle);
  if (!signature) return { status: 1, stderr: `${bundle}: code object is not signed at all\n` };
  const { identifier, team, apple } = signature;
  // The requirement goes to stdout, the description to stderr. For an Apple-issued signer it names
  // identifier and team, and so stays equal from build to build; for an ad hoc one it holds 40
  // digits of the seal, and differs once changed content is signed again.
  const requirement = apple
    ? `designated => identifier "${identifier}" and anchor apple generic and certificate 1[field.1.2.840.113635.100.6.2.6] /* exists */ and certificate leaf[field.1.2.840.113635.100.6.1.13] /* exists */ and certificate leaf[subject.OU] = ${team}\n`
    : `# designated => cdhash H"${signature.seal.slice(0, 40)}"\n`;
  const lines = [
    `Executable=${bundle}/Contents/MacOS/Zumo`,
    `Identifier=${identifier}`,
    "Format=app bundle with Mach-O thin (arm64)",
    ...(apple
      ? [`Authority=Developer ID Application: Zumo (${team})`, "Authority=Apple Root CA"]
      : ["Signature=adhoc"]),
    `TeamIdentifier=${apple ? team : "not set"}`,
  ];
  return { stdout: requirement, stderr: `${lines.join("\n")}\n` };
}

/**
 * The checks run from the signature's presence over links and seal to the requirement, and the
 * first that fails decides the answer: status 1 for a broken bundle, 3 for an intact one that
 * doesn't meet the requirement.
 */
function verifySignature(args: readonly string[]): Result {
  const bundle = args.at(-1)!;
  const signature = signatureOf(bundle);
  if (!signature) return { status: 1, stderr: `${bundle}: code object is not signed at all\n` };
  if (args.includes("--strict") && strayLinks(bundle).length > 0)
    return { status: 1, stderr: `${bundle}: invalid destination for symbolic link in bundle\n` };
  // The seal is computed anew from the files, so a changed, added or removed file or a changed
  // mode shows here. The quarantine mark is left out of it and may come and go.
  if (signature.seal !== seal(bundle))
    return { status: 1, stderr: `${bundle}: a sealed resource is missing or invalid\n` };
  // The requirement follows -R and has one leading character, "=", which is dropped. Comments and
  // parentheses go too, leaving clauses that must all hold.
  const clauses = args[args.indexOf("-R") + 1]!.slice(1)
    .replaceAll(/\/\*.*?\*\/|[()]/g, "")
    .split(" and ");
  const met = clauses.every((clause) => {
    // `certificate leaf[subject.OU] = ZUMO123456` splits at " = ", `identifier "com.zumo.desktop"`
    // at the space before the quote. A clause with neither, such as `anchor apple generic`, is all
    // subject.
    const [subject = "", value = ""] = clause.trim().split(/ = | (?=")/);
    const plain = value.replaceAll('"', "");
    if (subject === "identifier") return plain === signature.identifier;
    if (subject === "certificate leaf[subject.OU]") return plain === signature.team;
    // The remaining certificate clauses depend on the signer's `apple` flag alone; a subject
    // unknown here fails.
    return signature.apple && (subject === "anchor apple generic" || subject.startsWith("certificate"));
  });
  return met
    ? {}
    : { status: 3, stderr: "test-requirement: code failed to satisfy specified code requirement(s)\n" };
}

function extract(archive: string, folder: string): Result {
  const bytes = readFileSync(archive);
  // unzipSync gives names and data without modes, so these are read from the archive separately.
  const modes = modesIn(bytes);
  for (const [name, data] of Object.entries(unzipSync(bytes))) {
    const [path, mode = 0] = [join(folder, name), modes.get(name)];
    // Parents are made for files as well, since an archive need not list its folders; archiveOf
    // doesn't.
    mkdirSync(name.endsWith("/") ? path : dirname(path), { recursive: true });
    if (name.endsWith("/")) continue;
    // The mask leaves the file type, and 0o120000 is a symbolic link, whose data is its target.
    // For other files the permission bits are used, or 0o644 when none are recorded.
    if ((mode & 0o170000) === 0o120000) symlinkSync(Buffer.from(data).toString("utf8"), path);
    else writeFileSync(path, data, { mode: mode & 0o777 || 0o644 });
  }
  return {};
}

/** The modes that a ZIP archive's directory records, by name. */
function modesIn(archive: Buffer): ReadonlyMap<string, number> {
  const modes = new Map<string, number>();
  // The end record is searched from the back; 16 bytes into it stands the offset of the central
  // directory.
  let at = archive.readUInt32LE(archive.lastIndexOf("PK\u0005\u0006") + 16);
  while (archive.readUInt32LE(at) === 0x02014b50) {
    const [name, extra, comment] = [28, 30, 32].map((offset) => archive.readUInt16LE(at + offset)) as [
      number,
      number,
      number,
    ];
    // The upper half of the external attributes is the Unix mode: 0x81ED0000 gives 0x81ED, which
    // is 0o100755.
    modes.set(archive.toString("utf8", at + 46, at + 46 + name), archive.readUInt32LE(at + 38) >>> 16);
    // An entry has 46 fixed bytes and three variable fields; a name of 10 bytes without extra or
    // comment moves on by 56.
    at += 46 + name + extra + comment;
  }
  return modes;
}

function copy(source: string, target: string): Result {
  // Without verbatimSymlinks, relative links would be rewritten to absolute paths into the source,
  // which changes the seal and leads out of the copy.
  cpSync(source, target, { recursive: true, verbatimSymlinks: true });
  return {};
}

/**
 * The attribute is played by a file of that name directly in the bundle: -p reports it, any other
 * call removes it.
 */
function quarantine(args: readonly string[]): Result {
  const path = args.at(-1)!;
  const mark = join(path, quarantineMark);
  if (args[0] === "-p")
    return existsSync(mark)
      ? { stdout: "0083;5f3b3c1e;Safari;\n" }
      : { status: 1, stderr: `xattr: ${path}: No such xattr: com.apple.quarantine\n` };
  rmSync(mark, { force: true });
  // It goes on past what it may not change, and ends with that.
  const closed = readOnlyFiles(path).map((file) => `xattr: [Errno 13] Permission denied: '${file}'\n`);
  // One read-only file is enough for status 1, although the mark itself is already gone.
  return { status: closed.length ? 1 : 0, stderr: closed.join("") };
}

function mountTable(mac: string): string {
  const { images, mounts } = readMac(mac);
  return [
    "/dev/disk3s1s1 on / (apfs, sealed, local, read-only, journaled)",
    "devfs on /dev (devfs, local, nobrowse)",
    ...mounts,
    ...images.map(
      ({ disk, point, writable }) =>
        `${volumesOf(disk)}s1 on ${point} (apfs, local, nodev, nosuid${writable ? "" : ", read-only"}, noowners, quarantine, mounted by ada)`,
    ),
  ]
    .map((line) => `${line}\n`)
    .join("");
}

/**
 * "&" has to come first, or the "&lt;" made from "<" would turn into "&amp;lt;".
 */
function escape(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

/** An image's volumes lie on a disk of their own, which the system makes of a partition of the image's. */
function volumesOf(disk: string): string {
  // "/dev/disk4" gives "/dev/disk5", and "/dev/disk9" gives "/dev/disk10". The mount table and the
  // image list both use this, so their device names agree.
  return disk.replace(/\d+$/, (number) => String(Number(number) + 1));
}

function imageList(mac: string): string {
  const images = readMac(mac).images.map(
    ({ file, disk, point, writable }) => `		<dict>
			<key>image-path</key>
			<string>${escape(file)}</string>
			<key>system-entities</key>
			<array>
				<dict>
					<key>content-hint</key>
					<string>EF57347C-0000-11AA-AA11-00306543ECAC</string>
					<key>dev-entry</key>
					<string>${volumesOf(disk)}</string>
				</dict>
				<dict>
					<key>content-hint</key>
					<string>41504653-0000-11AA-AA11-00306543ECAC</string>
					<key>dev-entry</key>
					<string>${volumesOf(disk)}s1</string>
					<key>mount-point</key>
					<string>${escape(point)}</string>
				</dict>
				<dict>
					<key>content-hint</key>
					<string>GUID_partition_scheme</string>
					<key>dev-entry</key>
					<string>${disk}</string>
				</dict>
				<dict>
					<key>content-hint</key>
					<string>Apple_APFS</string>
					<key>dev-entry</key>
					<string>${disk}s1</string>
				</dict>
			</array>
			<key>writeable</key>
			<${writable ? "true" : "false"}/>
		</dict>
`,
  );
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
	<key>framework</key>
	<string>683</string>
	<key>images</key>
	<array>
${images.join("")}	</array>
	<key>vendor</key>
	<string>Apple</string>
</dict>
</plist>
`;
}

function detach(args: readonly string[], mac: string): Result {
  const disk = args[1]!;
  // Only the image's own disk is matched; the device of its volume, one number higher, is not
  // found.
  if (!readMac(mac).images.some((image) => image.disk === disk))
    return { status: 1, stderr: `hdiutil: detach failed - No such file or directory\n` };
  changeMac(mac, ({ images }) => ({ images: images.filter((image) => image.disk !== disk) }));
  return {};
}

function appRegistry(mac: string): string {
  return readMac(mac)
    .listed.map(
      ({ path, identifier }, index) => `${"-".repeat(80)}
bundle id:                  ${basename(path, ".app")} (0x${(index + 16).toString(16)})
class:                      kLSBundleClassApplication (0x2)
path:                       ${path} (0x${(index + 16).toString(16)})
name:                       ${basename(path, ".app")}
identifier:                 ${identifier}
version:                    401
`,
    )
    .join("");
}

function unregister(path: string, mac: string): Result {
  // The slash limits this to extensions inside the bundle: "/Applications/Zumo.app" leaves those
  // of "/Applications/Zumo.app.old" alone. An unknown path changes nothing and still succeeds.
  changeMac(mac, ({ listed, extensions }) => ({
    listed: listed.filter((one) => one.path !== path),
    extensions: extensions.filter((one) => !one.path.startsWith(`${path}/`)),
  }));
  return {};
}

function extensionRegistry(id: string, mac: string): string {
  const found = readMac(mac).extensions.filter((one) => one.id === id);
  return `${found.map(({ uuid, path }) => `+    ${id}(1.0.0)\t${uuid}\t2027-01-10 12:00:00 +0000\t${path}\n`).join("")} (${found.length} plug-in${found.length === 1 ? "" : "s"})\n`;
}

function plutil(args: readonly string[]): Result {
  const [key, file] = [args[1]!, args.at(-1)!];
  // A missing file and a missing key give the same failure, while an empty string is a value and
  // succeeds.
  const value = existsSync(file) ? plistValue(readFileSync(file, "utf8"), key) : undefined;
  return value === undefined
    ? {
        status: 1,
        stderr: `${file}: Could not extract value, error: No value at that key path or invalid key path: ${key}\n`,
      }
    : { stdout: `${value}\n` };
}

/** Shows a folder or a pane of System Settings, where the person turns on what is asked of them. */
function show(address: string, mac: string): Result {
  const isPane = address.startsWith("x-apple.systempreferences:");
  if (!isPane && !existsSync(address)) return { status: 1, stderr: `The file ${address} does not exist.\n` };
  // The address is noted even when nobody is there to turn anything on.
  changeMac(mac, ({ opened, isAway, extension }) => ({
    opened: [...opened, address],
    extension: isAway || !address.endsWith("com.apple.fskit.fsmodule") ? extension : "on",
  }));
  if (address.endsWith("?BackgroundItems") && !readMac(mac).isAway) allowAgents(mac);
  return {};
}

/** Starts the bundle's program, which then runs on its own. */
function open(args: readonly string[]): Result {
  const bundle = args.find((argument) => argument.startsWith("/"))!;
  const programs = join(bundle, "Contents/MacOS");
  // lstatSync doesn't follow links, so a link to a bundle is refused; the existence check before
  // it keeps it from throwing.
  if (!existsSync(programs) || !lstatSync(bundle).isDirectory() || !readdirSync(programs).includes("Zumo"))
    return { status: 1, stderr: `The file ${bundle} does not exist.\n` };
  const at = args.indexOf("--args");
  // Detached, without shared streams and unreferenced, the program doesn't keep its starter alive.
  // Success means that it was launched, not how it fared.
  spawn(join(programs, "Zumo"), at < 0 ? [] : args.slice(at + 1), {
    detached: true,
    stdio: "ignore",
  }).unref();
  return {};
}
