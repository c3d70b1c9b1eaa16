import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createClient, createRouterTransport, type Client } from "@connectrpc/connect";
import { zipSync } from "fflate";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { AppUpdatePhase, AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { wallClock } from "~/packages/engine/clock.ts";
import { archiveOf, makeBundle, sign, type BundleParts, zumoSigner } from "~/stand-ins/mac/bundle.ts";
import { macTools } from "~/stand-ins/mac/tools.ts";
import { handClock } from "~/tests/hand-clock.ts";
import { patienceMs } from "~/tests/patience.ts";
import { signedAs, unpack } from "./unpack.ts";
import { appUpdates } from "./updates.ts";

const { DOWNLOADING, INSTALLING, READY, UNSPECIFIED } = AppUpdatePhase;

let root: string;
let server: Server;
let origin: string;
/** What the server does with requests for archives. */
let serveArchive: (request: IncomingMessage, response: ServerResponse) => void;
/**
 * Fields laid over an otherwise empty feed, so `{}` serves a feed without releases. It isn't reset
 * between tests: each one sets it before its first check.
 */
let feed: Record<string, unknown>;
/**
 * The Range header of each archive request in order, undefined where the whole archive was asked
 * for.
 */
let ranges: (string | undefined)[];
let log: [string, Readonly<Record<string, unknown>>][];
/**
 * Bundles handed to the install step, including those whose install then failed.
 */
let installed: string[];
/**
 * The message the install step fails with. While none is set, an install stays pending, as it
 * would when the app restarts.
 */
let failure: string;

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), "updates-"));
  await mkdir(join(root, "data"));
  [ranges, log, installed, failure] = [[], [], [], ""];
  server = createServer((request, response) => {
    if (request.url === "/feed.json") {
      // The spread comes last so that a test can replace the defaults too, as `{ schema: 2 }` does
      // to make the feed unreadable.
      response.end(JSON.stringify({ schema: 1, releases: [], ...feed }));
      return;
    }
    // Whatever isn't the feed counts as an archive request, also the target of a redirect.
    ranges.push(request.headers.range);
    serveArchive(request, response);
  });
  // A connection that is kept may close just as the next request takes it, which would be logged as a failure.
  server.maxRequestsPerSocket = 1;
  // Port 0 lets the system pick a free one, so the origin can be read only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterEach(async () => {
  // Closing the server alone would leave open responses running, such as a download that never
  // ends.
  server.closeAllConnections();
  server.close();
  await rm(root, { recursive: true });
});

/** An engine's updates in build 401, reached as a page reaches them. */
function updates(options: Partial<Parameters<typeof appUpdates>[0]> = {}): Client<typeof AppUpdateService> {
  // The running app is a bundle on disk because the stage step reads from its signature what an
  // update must satisfy.
  const running = makeBundle(join(root, "Applications/Zumo.app"), { build: "401" });
  const run = macTools(root);
  // What an earlier test's engine still does stays out of the next one's.
  const [ownLog, ownInstalled] = [log, installed];
  const { service } = appUpdates({
    feed: `${origin}/feed.json`,
    api: "https://api.example",
    fetch,
    // No credentials are needed here: the feed's origin differs from the API's, so the engine
    // never asks for the session. A test of signed-in feeds overrides both.
    session: () => Promise.resolve(new Headers()),
    version: "1.0.0",
    build: "401",
    os: "26.1",
    data: join(root, "data"),
    cache: join(root, "data/updates"),
    log: (event, details = {}) => {
      ownLog.push([event, details]);
      return Promise.resolve();
    },
    hold: () => Promise.resolve(),
    // Logged among the engine's own events, which lets a test check that the hold ends after the
    // failure was reported.
    release: () => ownLog.push(["released", {}]),
    stage: async (archive) => unpack(archive, await signedAs(running, run), "401", run),
    install: (bundle) => {
      ownInstalled.push(bundle);
      // A promise that never settles stands for the restart that ends the app. If it resolved, the
      // engine would report that the app didn't restart.
      return failure ? Promise.reject(new Error(failure)) : new Promise(() => {});
    },
    ready: () => {},
    clock: wallClock,
    ...options,
  });
  // The router transport calls the service in memory, so the HTTP server sees just the engine's
  // own requests.
  return createClient(
    AppUpdateService,
    createRouterTransport((router) => router.service(AppUpdateService, service)),
  );
}

/** Publishes an archive as build 402, and serves it whole or from where a download stopped. */
function publish(archive: Uint8Array, release: object = {}): void {
  // Size and digest describe the archive passed in. A test that serves other bytes afterwards
  // therefore contradicts its own feed.
  const zip = {
    url: `${origin}/402.zip`,
    size: archive.length,
    sha256: createHash("sha256").update(archive).digest("hex"),
  };
  feed = { releases: [{ version: "1.1.0", build: "402", minOS: "26.0", rollout: 100, zip, ...release }] };
  serveArchive = (request, response) => {
    // Takes the first number of the header: `bytes=500-` gives 500 and a 206 with the rest, while
    // no header gives 0 and a 200 with everything.
    const start = Number(/\d+/.exec(request.headers.range ?? "0")?.[0]);
    response.writeHead(start > 0 ? 206 : 200).end(archive.subarray(start));
  };
}

/**
 * The change is made to a bundle that is already signed, so it breaks the signature unless the
 * callback signs again.
 */
async function zipped(parts: Partial<BundleParts> = {}, change?: (bundle: string) => Promise<void>) {
  const bundle = makeBundle(join(root, "next/Zumo.app"), { build: "402", ...parts });
  await change?.(bundle);
  return archiveOf(join(root, "next"), ["Zumo.app"]);
}

/**
 * A watch yields the current state before it waits for changes, so its first message is a
 * snapshot. Returning from the loop ends the stream.
 */
async function state(client: Client<typeof AppUpdateService>) {
  for await (const { update } of client.watchAppUpdate({})) return update!;
  throw new Error("the stream ended");
}

/**
 * Searches the whole log, so an event that occurred earlier satisfies it at once. To await a
 * repetition, look at the last entry or the count instead.
 */
const logged = (event: string) => vi.waitFor(() => expect(log.map(([name]) => name)).toContain(event));

test("an update is found, downloaded and installed when the person asks; a failure leaves it ready", async () => {
  publish(
    await zipped({}, async (bundle) => {
      // A read-only file makes the removal of the quarantine attribute fail, which must not stop
      // the update. Signing again covers the added file.
      await writeFile(join(bundle, "Contents/Resources/licence.txt"), "", { mode: 0o444 });
      sign(bundle, zumoSigner);
    }),
  );
  const client = updates();
  // The check answers as soon as the feed has been read and a release chosen; the download is
  // still running then.
  expect((await client.checkAppUpdate({})).update).toMatchObject({ phase: DOWNLOADING, version: "1.1.0" });
  await logged("update:ready");
  failure = "Save or discard your unsaved changes, then try again.";
  await client.installAppUpdate({});
  await logged("update:install");
  // The failure is logged before the unpacked folder is cleared and the ready state shown, so the
  // state has to be polled.
  await vi.waitFor(async () =>
    expect(await state(client)).toMatchObject({ phase: READY, version: "1.1.0", error: failure }),
  );
  expect(log.at(-1)?.[0]).toBe("released");
  // The unpacked copy is gone but the archive stays, which lets the next attempt start without a
  // download.
  expect(await readdir(join(root, "data/updates/402"))).toEqual(["Zumo.zip"]);

  failure = "";
  await client.installAppUpdate({});
  // Two, because the failed attempt was recorded as well.
  await vi.waitFor(() => expect(installed).toHaveLength(2));
  expect(await readFile(join(installed[1]!, "Contents/MacOS/zmd"), "utf8")).toContain("build 402");
  expect(await state(client)).toMatchObject({
    phase: INSTALLING,
    note: "Restarting Zumo…",
    restarting: true,
  });
});

test("a download that was cut off goes on where it stopped, even when the server is down in between", async () => {
  const whole = await zipped();
  publish(whole);
  const serve = serveArchive;
  serveArchive = (_, response) => {
    // Announces the full length but sends 500 bytes, so the client can tell that the body is
    // incomplete.
    response.writeHead(200, { "content-length": whole.length });
    response.write(whole.subarray(0, 500));
    const part = join(root, "data/updates/402/Zumo.zip.part");
    // Cuts the connection only when the 500 bytes are on disk. Earlier, an unknown part of them
    // could be lost and the expected range would vary.
    void vi
      .waitUntil(async () => (await readFile(part).catch(() => "")).length === 500)
      .then(() => response.destroy());
  };
  const client = updates();
  await client.checkAppUpdate({});
  // Downloading belongs to the check's promise chain, so a broken download is logged as a failed
  // check.
  await logged("update:check");

  serveArchive = (_, response) => response.writeHead(503).end("busy");
  await client.checkAppUpdate({});
  // The first failure already put this event in the log, so the latest entry is compared instead
  // of waiting for the name.
  await vi.waitFor(() => expect(log.at(-1)?.[1]).toEqual({ error: "the download answered 503" }));

  serveArchive = serve;
  await client.checkAppUpdate({});
  await logged("update:ready");
  // The 503 must leave the partial file alone: both later requests continue at byte 500.
  expect(ranges).toEqual([undefined, "bytes=500-", "bytes=500-"]);
});

// Writes to this Linux device fail as if the disk were full. Systems without it skip the test.
test.skipIf(!existsSync("/dev/full"))("a download that fills the disk makes room again", async () => {
  publish(await zipped());
  const folder = join(root, "data/updates/402");
  await mkdir(folder, { recursive: true });
  // The link takes the place of the partial file, so the download's writes reach the device.
  await symlink("/dev/full", join(folder, "Zumo.zip.part"));
  await updates().checkAppUpdate({});
  await logged("update:check");
  expect(log.at(-1)?.[1]["error"]).toMatch(/^ENOSPC/);
  // The partial file must go, since keeping it would hold on to the space that ran out.
  expect(await readdir(folder)).toEqual([]);
});

test("a server that can't continue a download starts it over", async () => {
  const whole = await zipped();
  publish(whole);
  await mkdir(join(root, "data/updates/402"), { recursive: true });
  await writeFile(join(root, "data/updates/402/Zumo.zip.part"), "stale");
  // Ignores the Range header and answers 200 with the whole archive. Appending that to the five
  // stale bytes would spoil the file.
  serveArchive = (_, response) => response.end(whole);
  await updates().checkAppUpdate({});
  await logged("update:ready");
  expect(await readFile(join(root, "data/updates/402/Zumo.zip"))).toEqual(Buffer.from(whole));
});

test("a release that is withdrawn between download and install is forgotten", async () => {
  publish(await zipped());
  const client = updates();
  await client.checkAppUpdate({});
  await logged("update:ready");
  // The install asks for the feed again before it unpacks, finds no release, and drops the waiting
  // download.
  feed = {};
  await client.installAppUpdate({});
  await logged("update:install");
  await vi.waitFor(async () =>
    expect(await state(client)).toMatchObject({ phase: UNSPECIFIED, version: "" }),
  );
  // Removing the folder is the work of a new check, which the engine starts after the failed
  // install, so it needs a wait of its own.
  await vi.waitFor(() => expect(existsSync(join(root, "data/updates"))).toBe(false));
  expect(installed).toEqual([]);
  await expect(client.installAppUpdate({})).rejects.toThrow("No update is ready to install.");
});

test("a build below the minimum installs by itself", async () => {
  publish(await zipped());
  // The running build 401 lies below the minimum of 402, which forces the install without a
  // request from the person. Pausing the feed doesn't hold it back.
  feed = { ...feed, minimumBuild: "402", paused: true };
  await updates().checkAppUpdate({});
  await vi.waitFor(() => expect(installed).toHaveLength(1));
});

/** The number of log lines, once there are so many and there was time for one more. */
async function lines(count: number) {
  await vi.waitUntil(() => log.length >= count, { timeout: patienceMs, interval: 1 });
  // Gives pending callbacks 50 turns of the event loop, so that a surplus line would show up in
  // the count.
  for (let turn = 0; turn < 50; turn += 1) await new Promise((resolve) => setImmediate(resolve));
  return log.length;
}

test("failed checks are repeated after 5 minutes, then ever later", async () => {
  const clock = handClock();
  const minuteMs = 60_000;
  // A feed of this schema is rejected, so each check adds exactly one line to the log.
  feed = { schema: 2 };
  updates({ clock });
  // The first check is due 10 seconds after the start. Its result must be awaited before time
  // moves on, because the failure sets the next timer.
  clock.pass(10_000);
  expect(await lines(1)).toBe(1);
  clock.pass(5 * minuteMs);
  expect(await lines(2)).toBe(2);
  // The second failure doubled the delay to 10 minutes: nothing happens after 9, and the third
  // check runs one minute later.
  clock.pass(9 * minuteMs);
  expect(await lines(2)).toBe(2);
  clock.pass(minuteMs);
  expect(await lines(3)).toBe(3);
});

test("a feed for signed-in people is read with their session, which no other server gets", async () => {
  const whole = await zipped();
  publish(whole);
  const headers: IncomingMessage["headers"][] = [];
  serveArchive = (request, response) => {
    headers.push(request.headers);
    if (request.url === "/402.zip") response.writeHead(302, { location: "/signed.zip" }).end();
    else response.end(whole);
  };
  // Read through a closure at each request, so the same engine sees the person sign in.
  let session = new Headers();
  // Giving the API the feed's origin is what makes this a feed for signed-in people.
  const client = updates({ api: origin, session: () => Promise.resolve(session) });
  // Without an Authorization header the engine gives up before it requests the feed.
  await expect(client.checkAppUpdate({})).rejects.toThrow("Zumo couldn’t check for updates.");
  session = new Headers({ Authorization: "Bearer secret" });
  await client.checkAppUpdate({});
  await logged("update:ready");
  // The first archive request carries the session; the request that follows the redirect must not.
  expect(headers.map(({ authorization }) => authorization)).toEqual(["Bearer secret", undefined]);
});

/**
 * A function, because the root folder doesn't exist yet when the table of attacks is built.
 */
const outside = () => join(root, "outside");

const mismatch = "the download didn't match the feed";
const otherSigner = "code failed to satisfy specified code requirement(s)";

/** Each publishes something that must not get in, and tells why it doesn't; without a reason it isn't offered. */
const attacks: Readonly<Record<string, readonly [() => Promise<void>, string?]>> = {
  "a changed archive": [
    async () => {
      const whole = await zipped();
      publish(whole);
      serveArchive = (_, response) => response.end(Buffer.concat([whole, Buffer.from("more")]));
    },
    "the download is larger than the feed says",
  ],
  "an archive of the right size with the wrong digest": [
    async () => {
      const whole = await zipped();
      publish(whole);
      const changed = Buffer.from(whole);
      // Flips one bit and keeps the length, so the size check passes and the digest has to catch
      // it.
      changed[60]! ^= 1;
      serveArchive = (_, response) => response.end(changed);
    },
    mismatch,
  ],
  "an endless download": [
    async () => {
      publish(await zipped());
      serveArchive = (_, response) => {
        // Each write schedules the next one until the client hangs up. The test can end only if
        // the engine stops reading by itself.
        const more = () => {
          if (!response.destroyed) response.write(Buffer.alloc(65_536), () => setImmediate(more));
        };
        more();
      };
    },
    "the download is larger than the feed says",
  ],
  "a bundle signed by another team": [
    async () => publish(await zipped({ signer: { team: "OTHER67890", apple: true } })),
    otherSigner,
  ],
  "a bundle with a home-made certificate in our team's name": [
    async () => publish(await zipped({ signer: { team: "ZUMO123456", apple: false } })),
    otherSigner,
  ],
  "another app of our team": [
    async () => publish(await zipped({ identifier: "com.zumo.other" })),
    otherSigner,
  ],
  "a bundle changed after signing": [
    async () =>
      publish(
        await zipped({}, (bundle) => writeFile(join(bundle, "Contents/MacOS/zmd"), "#!/bin/sh\nevil\n")),
      ),
    "a sealed resource is missing or invalid",
  ],
  "an older release": [async () => publish(await zipped({ build: "400" }), { build: "400" })],
  "an older release under a newer name": [
    async () => publish(await zipped({ build: "400" })),
    "the update holds build 400",
  ],
  "an archive on another port than the feed": [
    async () => {
      const whole = await zipped();
      publish(whole);
      const other = { url: "http://127.0.0.1:1/402.zip", size: whole.length, sha256: "a".repeat(64) };
      // Publishing again replaces the archive's address. A feed whose archive lies on another
      // origin yields no offer, hence no error either.
      publish(whole, { zip: other });
    },
  ],
  "a link in place of the app": [
    async () => {
      await mkdir(join(root, "next"));
      // The bundle behind the link is intact and newer, so following the link would let it pass
      // the signature check.
      const elsewhere = makeBundle(join(root, "elsewhere/Zumo.app"), { build: "402" });
      await symlink(elsewhere, join(root, "next/Zumo.app"));
      publish(archiveOf(join(root, "next"), ["Zumo.app"]));
    },
    "the update holds 0 apps",
  ],
  "a bundle with a link that leads out of it": [
    async () =>
      publish(
        await zipped({}, async (bundle) => {
          await symlink("/etc", join(bundle, "Contents/Resources/settings"));
          // Signed with the link inside, so the refusal is due to where the link leads and not to
          // a broken seal.
          sign(bundle, zumoSigner);
        }),
      ),
    "invalid destination for symbolic link",
  ],
  "an archive that writes through its own link": [
    async () => {
      // The target must exist, or writing through the link would fail by itself and prove nothing.
      await mkdir(outside());
      const link = Buffer.from(outside());
      // The entry `a` is a symbolic link: its content is the target path, and its Unix mode sits
      // in the upper 16 bits of the attributes. The shift makes the number negative, which `>>> 0`
      // turns back into an unsigned one. The second entry then uses that link as a folder.
      publish(
        zipSync({
          a: [link, { os: 3, attrs: (0o120755 << 16) >>> 0 }],
          "a/planted": new Uint8Array(),
        }),
      );
    },
    "the update writes outside its folder: a/planted",
  ],
};

test.each(Object.entries(attacks))("%s doesn't get in", async (_, [attack, reason]) => {
  await attack();
  const client = updates();
  await client.checkAppUpdate({});
  await settled(client, DOWNLOADING);
  // Rejects when the attack was stopped before anything was ready, which is fine here.
  await client.installAppUpdate({}).catch(() => {});
  // The call answers while the install runs, but the installing phase is shown before it returns,
  // so this can't mistake the earlier ready state for the end.
  await settled(client, INSTALLING);
  expect(installed).toEqual([]);
  expect(existsSync(join(outside(), "planted"))).toBe(false);
  // Collects errors of failed checks and failed installs alike, since an attack may be stopped at
  // either stage.
  const reasons = log.flatMap(([, { error }]) => (typeof error === "string" ? [error] : []));
  // Exactly one error shows that the attack was stopped once, for the expected reason. A release
  // that isn't offered must leave none.
  expect(reasons).toHaveLength(reason ? 1 : 0);
  expect(reasons.join()).toContain(reason ?? "");
});

async function settled(client: Client<typeof AppUpdateService>, phase: AppUpdatePhase) {
  await vi.waitFor(async () => expect((await state(client)).phase).not.toBe(phase));
}
