/*
 * Plays whole stories of one Mac through the manager: connecting, crashing, signing out, moving to
 * another organization, updating and handing the daemon to macOS. The tests act through page
 * calls, menu-bar commands and engine calls such as signedOut and resume, then look at the
 * published computer message, the menu-bar summaries, the event log, the disk and the cloud's
 * state. Switches set with mac.set hold the played Mac in a condition, such as an upload that
 * can't finish, until the test lifts it. Since the manager works in the background, a step usually
 * waits for the state it needs before the next one begins.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import {
  LocalAgentKind,
  LocalComputerBackground,
  LocalComputerItem,
  LocalComputerKeep,
  LocalComputerState,
  LocalDriveState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { loginItems } from "~/stand-ins/desktop/surfaces/login-items.ts";
import { breakAgents } from "~/stand-ins/mac/agents.ts";
import { makeBundle } from "~/stand-ins/mac/bundle.ts";
import { signal } from "~/stand-ins/mac/signal.ts";
import { macTools } from "~/stand-ins/mac/tools.ts";
import { becomes, playMac, type PlayedMac, zmd } from "./testing/played-mac.ts";

/**
 * Most tests connect to the first workspace; the second is the other organization that a Mac moves
 * to or comes from.
 */
const [studio, press] = sampleWorkspaces;
/**
 * Repeats the check until it stops throwing, because the manager publishes a change some time
 * after the call that caused it.
 */
const eventually = (check: () => unknown) => vi.waitFor(check);

/**
 * Waits for NOT_CONNECTED first, so that the manager has settled before it is asked to connect. It
 * returns once the drive is mounted too, so a test may save files right after it.
 */
async function connect(mac: PlayedMac, workspaceId: string = studio.id): Promise<void> {
  await becomes(mac, "NOT_CONNECTED");
  await mac.pages.connectLocalComputer({ workspaceId });
  await becomes(mac, "CONNECTED");
  await eventually(() => expect(mac.computer().drive?.state).toBe(LocalDriveState.MOUNTED));
}

/** What the manager notices only after a while. */
async function becomesInTime(mac: PlayedMac, state: keyof typeof LocalComputerState): Promise<void> {
  // The clock moves inside the repeated check, so each failed try brings the manager another 2000
  // further, until a periodic look of its own finds the change.
  await eventually(() => {
    mac.pass(2000);
    expect(LocalComputerState[mac.computer().state]).toBe(state);
  });
}

/** Puts a file on the drive, as the Finder would. */
function save(mac: PlayedMac, path: string): void {
  // The trailing ".." names the parent folder: "Kiln & Co/tides.txt/.." joins to "Kiln & Co",
  // which is created if it isn't there.
  mkdirSync(join(mac.home, "Zumo", path, ".."), { recursive: true });
  writeFileSync(join(mac.home, "Zumo", path), "tide tables");
}

/**
 * Looks for the name with its JSON quotes, so "tides.txt" is found as a whole string and not as
 * the end of "old-tides.txt".
 */
function isUploaded({ cloud }: PlayedMac, name: string): boolean {
  return cloud.cloud.state.repositories.some(({ revisions }) =>
    revisions.some((one) => JSON.stringify(one).includes(`"${name}"`)),
  );
}

test("a crash restarts the daemon, and a sign-out ejects the drive only after its last upload", async () => {
  const mac = await playMac();
  await connect(mac);
  expect(mac.summaries.at(-1)).toMatchObject({ shown: true, runtime: "Connected to Zumo", mounted: true });
  await eventually(() => expect(existsSync(join(mac.home, "Zumo", "Kiln & Co"))).toBe(true));

  // The first spawn event carries the pid of the daemon that runs now. Killing it from outside is
  // an exit that the manager didn't ask for.
  signal(mac.events.find(({ event }) => event === "zmd:spawn")!.details!["pid"] as number, "SIGKILL");
  expect((await becomes(mac, "STOPPED")).error).toBe(
    "Zumo’s runtime on this Mac stopped (SIGKILL). Starting it again…",
  );
  // The error has to go away with the restart, or the person would go on reading about a crash
  // that is over.
  expect((await becomes(mac, "CONNECTED")).error).toBe("");

  // With uploads held, the saved file stays pending. The sign-out below must start with exactly
  // that one file outstanding, hence the wait for 1n.
  mac.set({ isUploadHeld: true });
  save(mac, "Kiln & Co/tides.txt");
  await eventually(() => expect(mac.computer().drive?.pending).toBe(1n));
  // Kept for the end of the test, where the same person signs in again.
  const { token } = mac;
  // Not even a daemon that hangs may keep the drive.
  mac.set({ isHanging: true });
  // The token goes before the call, so whatever the sign-out starts already finds nobody signed
  // in.
  mac.token = "";
  mac.manager().signedOut();
  // The hanging daemon doesn't end by itself, so the last event has to show that it was killed.
  await eventually(() => expect(mac.events.at(-1)).toMatchObject({ details: { reason: "SIGKILL" } }));
  mac.set({ isHanging: false });
  // The drive's daemon is gone, yet the eject hasn't begun: one file still waits, and the cloud
  // doesn't have it.
  await eventually(() => expect(mac.computer().signOut).toMatchObject({ pending: 1n, ejecting: false }));
  expect(isUploaded(mac, "tides.txt")).toBe(false);

  // The app may be quit meanwhile.
  mac.restart();
  // The count comes back after the restart, so an unfinished sign-out outlives the manager that
  // began it.
  await eventually(() => expect(mac.computer().signOut?.pending).toBe(1n));
  // Both switches change at once: the upload can finish now, and the drive in use becomes the next
  // thing that holds up the eject.
  mac.set({ isUploadHeld: false, isDriveInUse: true });
  await eventually(() =>
    expect(mac.computer().signOut?.error).toMatch(/^Zumo couldn’t eject the Zumo drive while/),
  );
  mac.set({ isDriveInUse: false });
  // The signOut field disappears when the eject is done. Only then do the two checks below mean
  // anything: the file was uploaded and the mount folder is gone.
  await eventually(() => expect(mac.computer().signOut).toBeUndefined());
  expect(isUploaded(mac, "tides.txt")).toBe(true);
  expect(existsSync(join(mac.home, "Zumo"))).toBe(false);

  // The folder was gone, so the text read below has to come back with the new mount.
  mac.token = token;
  mac.manager().resume();
  await becomes(mac, "CONNECTED");
  await eventually(() =>
    expect(readFileSync(join(mac.home, "Zumo/Kiln & Co/tides.txt"), "utf8")).toBe("tide tables"),
  );
});

test("a Mac moves to another organization only with everything uploaded, or what the person lets go", async () => {
  const mac = await playMac();
  await connect(mac);
  const { computerId } = mac.computer();
  // An empty discardKept gives up nothing. Further down, the confirm value from the computer
  // message is passed here to let the kept files go.
  const move = (discardKept = "") =>
    mac.pages.connectLocalComputer({ workspaceId: press.id, replace: true, discardKept });
  await expect(mac.pages.connectLocalComputer({ workspaceId: press.id })).rejects.toThrow(
    "This Mac already belongs to another account or organization.",
  );

  // A move that fails halfway leaves its traces in the message: it is unfinished, with the reason
  // in keep and not in error. The Mac then goes back to work for its old workspace.
  mac.set({ isDriveInUse: true });
  await expect(move()).rejects.toThrow("Close what has files open in ~/Zumo and try again.");
  expect(mac.computer()).toMatchObject({ unfinished: true, keep: LocalComputerKeep.IN_USE, error: "" });
  expect((await becomes(mac, "CONNECTED")).workspaceId).toBe(studio.id);

  mac.set({ isDriveInUse: false });
  // A file under "Nowhere" ends up among the kept files, which exist only on this Mac, so a move
  // would lose it.
  save(mac, "Nowhere/lost.txt");
  await eventually(() =>
    expect(mac.computer().drive?.keptFiles).toMatchObject([{ path: "Nowhere/lost.txt" }]),
  );
  // The key has the form of a daemon flag, the one that the next test watches for. It matches no
  // kept file and must be refused as such.
  await expect(mac.pages.removeLocalDriveKeptFile({ key: "--retire" })).rejects.toThrow("doesn’t keep that");
  await expect(move()).rejects.toThrow("has files for its other organization that are only on this Mac.");
  // Sums up what a move would lose: one file, in one space. Its confirm value answers for just
  // this summary.
  const { kept } = mac.computer();
  expect(kept).toMatchObject({ files: 1n, spaces: ["Nowhere"], examples: ["Nowhere/lost.txt"] });

  // Nothing goes before the next organization is known.
  mac.cloud.setFaults({ "WorkspaceService/ListWorkspaces": { code: "unavailable", cut: true } });
  // The confirmation is right this time, but the workspaces can't be listed. The old connection
  // and the kept file must both survive that.
  await expect(move(kept!.confirm)).rejects.toThrow("Can’t reach Zumo. Check your connection.");
  expect((await becomes(mac, "CONNECTED")).workspaceId).toBe(studio.id);
  expect(existsSync(join(mac.home, "Zumo/Nowhere/lost.txt"))).toBe(true);
  mac.cloud.setFaults({});

  await move(kept!.confirm);
  const moved = await becomes(mac, "CONNECTED");
  expect(moved).toMatchObject({ workspaceId: press.id, unfinished: false });
  // The Mac doesn't take its identity along: in the other organization it is a new computer.
  expect(moved.computerId).not.toBe(computerId);
  // The finished move leaves no folder with "replaced" in its name beside the Mac's own.
  expect(readdirSync(join(mac.folder, "..")).filter((name) => name.includes("replaced"))).toEqual([]);
});

test("whoever signs in while this Mac moves to another organization doesn't get it", async () => {
  // Does nothing at first, because playMac needs the run function before there is a manager to
  // sign out. The real step is put in below, after the connection.
  let whenRetired = () => {};
  const mac = await playMac({
    run: async (program, args, limits) => {
      const output = await macTools(process.env["STAND_IN_MAC"]!)(program, args, limits);
      // Runs after the retiring command has finished and before the manager gets its output, so
      // the change of person falls right in the middle of the move.
      if (args[0] === "--retire") whenRetired();
      return output;
    },
  });
  await connect(mac, press.id);
  const jonas = await signIn(mac.cloud.origin, "jonas@tidewater.example");
  // Signs out, swaps the token and resumes in this order, so that the manager sees one person
  // leave and another arrive.
  whenRetired = () => {
    mac.manager().signedOut();
    mac.token = jonas;
    mac.manager().resume();
  };
  const move = () => mac.pages.connectLocalComputer({ workspaceId: studio.id, replace: true });
  // The second one's turn comes only after the sign-out.
  const moves = await Promise.allSettled([move(), move()]);
  const reason = expect.objectContaining({ rawMessage: "Sign in to connect this Mac." }) as unknown;
  expect(moves).toEqual([
    { status: "rejected", reason },
    { status: "rejected", reason },
  ]);
  await becomes(mac, "NOT_CONNECTED");
  // Being refused isn't enough: the cloud must not hold a computer for the new workspace either.
  expect(mac.cloud.cloud.state.computers.filter(({ workspaceId }) => workspaceId === studio.id)).toEqual([]);
});

test("a Mac goes on working while its renewal fails, and another person may take it over", async () => {
  const mac = await playMac();
  await connect(mac);
  // The fault hits the enrollment call that the restarted manager makes. The existing enrollment
  // still serves, so the Mac connects and merely shows the error.
  mac.cloud.setFaults({ "ComputerService/EnrollLocalComputer": { code: "unavailable", cut: true } });
  mac.restart();
  expect((await becomes(mac, "CONNECTED")).error).toBe("Can’t reach Zumo. Check your connection.");
  mac.cloud.setFaults({});
  // The test makes no further call here, so the manager has to renew by itself for the error to
  // clear.
  await eventually(() => expect(mac.computer().error).toBe(""));
  await becomes(mac, "CONNECTED");

  const maya = mac.computer().computerId;
  mac.manager().signedOut();
  mac.token = await signIn(mac.cloud.origin, "jonas@tidewater.example");
  mac.manager().resume();
  // The other person learns that the Mac is taken, but neither which computer it is nor whose
  // workspace it belongs to.
  expect(await becomes(mac, "OTHER_ACCOUNT")).toMatchObject({ computerId: "", workspaceId: "" });
  await mac.pages.connectLocalComputer({ workspaceId: studio.id, replace: true });
  expect((await becomes(mac, "CONNECTED")).computerId).not.toBe(maya);
});

test("a Mac that an admin removed stops, says so, and comes back when its person connects it", async () => {
  const mac = await playMac();
  await connect(mac);
  // This is the cloud's own record, so changing it tells the manager nothing directly. It finds
  // out by asking, which is why the states below are awaited with passing time.
  const record = mac.cloud.cloud.state.computers.find(({ id }) => id === mac.computer().computerId)!;
  record.isRemoved = true;
  await becomesInTime(mac, "REMOVED");
  expect(mac.computer().error).toBe("An admin removed this Mac from its workspace.");
  await mac.pages.connectLocalComputer({ workspaceId: studio.id });
  await becomes(mac, "CONNECTED");

  // The cloud now knows a digest that doesn't fit this Mac's token, as if another copy had
  // enrolled since. That stops the Mac with a message unlike the one for a removal.
  record.bootstrapDigest = "another copy's";
  await becomesInTime(mac, "STOPPED");
  expect(mac.computer().error).toMatch(/^Another copy of Zumo on this Mac connected it/);
});

test("an update waits for the work on this Mac, and a drive in use keeps it away", async () => {
  const mac = await playMac();
  await connect(mac);
  const notes: string[] = [];
  // Leaves out a note that equals the last one, since the same wait may be reported many times
  // over.
  const note = (text: string) => {
    if (notes.at(-1) !== text) notes.push(text);
  };

  mac.set({ isDriveInUse: true });
  await expect(mac.manager().holdForUpdate(note)).rejects.toThrow("couldn’t eject the drive");
  // The failed hold is released before the next one is asked for.
  mac.manager().releaseHold();
  mac.set({ isDriveInUse: false, isWorking: true });
  // Emptied in place, because note writes to this same array.
  notes.length = 0;
  // Not awaited yet: the promise stays open while there is work, and the checks below look at what
  // is shown meanwhile.
  const held = mac.manager().holdForUpdate(note);
  const waiting = "Waiting for work on this Mac to finish. New work waits until Zumo restarts.";
  await eventually(() => {
    expect(mac.computer().restart).toMatch(/^Zumo’s runtime restarts onto its update once/);
    expect(notes).toEqual([waiting]);
  });
  mac.set({ isWorking: false });
  await held;
  // The order matters: the drive is ejected after the work has ended and before the restart is
  // announced.
  expect(notes).toEqual([waiting, "Ejecting the drive…", "Restarting Zumo…"]);
  expect(existsSync(join(mac.home, "Zumo"))).toBe(false);

  mac.manager().releaseHold();
  await becomes(mac, "CONNECTED");
});

test("the background agent takes over from the child, and gives the daemon back", async () => {
  const agent = playedAgent();
  const mac = await playMac({ agent: agent.ask });
  await becomes(mac, "NOT_CONNECTED");
  await mac.pages.connectLocalComputer({
    workspaceId: studio.id,
    agents: { declined: [LocalAgentKind.CODEX] },
  });
  expect((await becomes(mac, "CONNECTED")).background).toBe(LocalComputerBackground.ON);
  // No spawn event means that macOS runs the daemon, not the app.
  expect(mac.events.map(({ event }) => event)).not.toContain("zmd:spawn");
  const config = JSON.parse(readFileSync(join(mac.folder, "config.json"), "utf8")) as object;
  // The choice made on the page reaches the daemon's file under the daemon's own word for the
  // agent.
  expect(config).toMatchObject({ declined_agents: ["codex"] });

  // It runs on without the app, and the next start finds it at work.
  mac.restart();
  await becomes(mac, "CONNECTED");
  expect(mac.summaries.at(-1)).toMatchObject({ background: "on", runtime: "Connected to Zumo" });

  mac.manager().act("background-off");
  // An empty pending shows that the command is over; the word "off" alone could appear while it
  // still runs.
  await eventually(() => expect(mac.summaries.at(-1)).toMatchObject({ background: "off", pending: "" }));
  await becomes(mac, "CONNECTED");
  expect(mac.events.map(({ event }) => event)).toContain("zmd:spawn");

  // Without its plist in the bundle the agent can't be registered, so turning the background on
  // has to fail with a readable message.
  renameSync(agent.plist, `${agent.plist}.gone`);
  mac.manager().act("background-on");
  await eventually(() =>
    expect(mac.summaries.at(-1)?.error).toBe(
      "Zumo couldn’t ask macOS to keep it working in the background. Try again.",
    ),
  );

  renameSync(`${agent.plist}.gone`, agent.plist);
  // Registered but not loaded, the agent starts at the next login. The Mac must stay connected
  // until then.
  mac.set({ isUnloaded: true });
  const { background } = await mac.pages.setLocalComputerBackground({ enabled: true });
  expect(background).toBe(LocalComputerBackground.NEXT_LOGIN);
  await becomes(mac, "CONNECTED");
});

// Both faults must end in a fresh registration. The missing spawn event shows that the manager
// didn't fall back to running the daemon as its child.
test.each(["lost", "stuck"] as const)("a %s background agent is registered anew", async (fault) => {
  const agent = playedAgent();
  const mac = await playMac({ agent: agent.ask });
  await becomes(mac, "NOT_CONNECTED");
  await mac.pages.connectLocalComputer({ workspaceId: studio.id, agents: {} });
  await becomes(mac, "CONNECTED");
  breakAgents(process.env["STAND_IN_MAC"]!, fault);
  mac.restart();
  expect((await becomes(mac, "CONNECTED")).background).toBe(LocalComputerBackground.ON);
  expect(mac.events.map(({ event }) => event)).not.toContain("zmd:spawn");
});

test("until the person allows the background agent, the daemon runs with the app", async () => {
  const agent = playedAgent();
  const mac = await playMac({ agent: agent.ask });
  // Written before the Mac connects, so that the first registration already meets an agent that
  // waits for approval.
  const items = { [agent.serviceName]: { status: "requires-approval", program: agent.program } };
  writeFileSync(join(process.env["STAND_IN_MAC"]!, "login-items.json"), JSON.stringify(items));
  await becomes(mac, "NOT_CONNECTED");
  await mac.pages.connectLocalComputer({ workspaceId: studio.id, agents: {} });
  const { background } = await becomes(mac, "CONNECTED");
  expect(background).toBe(LocalComputerBackground.NEEDS_APPROVAL);
  expect(mac.events.map(({ event }) => event)).toContain("zmd:spawn");

  await mac.pages.openLocalComputerItem({ item: LocalComputerItem.BACKGROUND_SETTINGS });
  await eventually(() => expect(mac.computer().background).toBe(LocalComputerBackground.ON));
  // Once the agent is allowed, the app's own daemon has to exit, so that two don't run for one
  // enrollment.
  await eventually(() => expect(mac.events.map(({ event }) => event)).toContain("zmd:exit"));
  await becomes(mac, "CONNECTED");
});

/** The app's bundle, as macOS answers it when it registers its background agent. */
function playedAgent() {
  const home = mkdtempSync(join(tmpdir(), "zumo-agent-"));
  // This registers with the running test, so playedAgent has to be called from inside one.
  onTestFinished(() => rmSync(home, { recursive: true }));
  const identifier = "com.zumo.desktop.test";
  // The bundle's daemon is a script that replaces itself with the real program, so macOS and the
  // app start the same one.
  const bundle = makeBundle(join(home, "Zumo.app"), { identifier, daemon: `exec "${zmd}" "$@"` });
  const items = loginItems(join(bundle, "Contents/MacOS/Zumo"));
  const serviceName = `${identifier}.zmd.plist`;
  return {
    plist: join(bundle, "Contents/Library/LaunchAgents", serviceName),
    program: join(bundle, "Contents/MacOS/Zumo"),
    serviceName,
    // Without an argument this just reads the status. With true or false it changes the
    // registration first and then reads, so the answer already reflects the change.
    ask: async (change?: boolean): Promise<string> => {
      if (change !== undefined) items.set({ serviceName, openAtLogin: change });
      return items.get({ serviceName }).status;
    },
  };
}
