/*
 * Builds the engine's services, joins them to each other and to the main process, and returns the
 * few calls through which messages steer them. A page's calls come in through its port and are
 * answered by one transport made from the API and the services implemented in this process. When
 * the session changes, the identity tells the updates, this Mac and the inbox, and these report
 * back through `main`. The order of construction matters: the transport needs the identity, and
 * the services that call the API need the transport.
 */
import { spawn } from "node:child_process";
import { join } from "node:path";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { ClipboardService } from "~/packages/api/gen/zumo/desktop/v1/clipboard_pb.ts";
import { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { SignInService } from "~/packages/api/gen/zumo/desktop/v1/sign_in_pb.ts";
import { wallClock } from "~/packages/engine/clock.ts";
import { implement, inProcess } from "~/packages/engine/in-process.ts";
import { serve, type PagePort } from "~/packages/engine/page-server.ts";
import { pressedCalls } from "~/packages/engine/pressed-calls.ts";
import { desktopServices, services } from "~/packages/engine/services.ts";
import { apiTransport, route } from "~/packages/engine/transport.ts";
import type { AskType, EngineInit, ThisMacAction } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import { runTool } from "~/src/shared/tools.ts";
import { appInfo } from "./app-info.ts";
import { clipboard } from "./clipboard.ts";
import { keptId } from "./install-id.ts";
import type { MainProcess } from "./main-process.ts";
import { nativeClient } from "./native-client.ts";
import { notifications, type Notifications } from "./notifications.ts";
import { buildRefusals } from "./refused-build.ts";
import { sessionStore } from "./session.ts";
import { browserSignIn } from "./sign-in.ts";
import { localComputer } from "./this-mac/manager.ts";
import { signedAs, unpack } from "./unpack.ts";
import { appUpdates } from "./updates.ts";

/** What the main process's messages ask of a running engine. */
export interface Engine {
  /**
   * Serves one page until its port closes. `page` goes no further than the log here.
   */
  connect(port: PagePort, page: number): void;
  readonly notifications: Notifications;
  actOnThisMac(action: ThisMacAction): void;
  /** Once every page is gone, and what was said or pressed there has arrived. */
  finish(): Promise<void>;
}

/** Builds every service of the engine; they begin their own work in the background. */
export function createEngine(
  init: EngineInit,
  main: MainProcess,
  log: Log,
  fetch: typeof globalThis.fetch,
): Engine {
  const endpoint = `${init.api}/api`;
  // This is a promise, not yet an id. Passing it on unawaited keeps `createEngine` synchronous, so
  // the engine exists before the next message is handled.
  const deviceID = keptId(init.data, "notification-device");
  const store = sessionStore(init, main, log);
  const identity = nativeClient(init, store, deviceID, log);
  const refusals = buildRefusals();
  const pressed = pressedCalls();
  // One `pressed` wraps the transport, sits among its interceptors and is waited on in `finish`,
  // so all three places must share the same instance.
  const api = pressed.follow(
    apiTransport({
      baseUrl: endpoint,
      fetch,
      interceptors: [identity.interceptor, pressed.interceptor, refusals.interceptor],
    }),
  );

  // Sends "on" for true and "off" for false. Called without an argument it sends an empty text,
  // which keeps leaving `change` out distinct from passing false.
  const register = (item: AskType) => (change?: boolean) =>
    main.ask(item, change === undefined ? "" : change ? "on" : "off");
  const thisMac = localComputer({
    appId: init.appId,
    product: init.product,
    folder: join(init.data, "zmd"),
    zmd: init.zmd,
    logs: init.logs,
    endpoint,
    api,
    log,
    build: init.build,
    settings: join(init.data, "this-mac.json"),
    platform: process.platform,
    os: init.os,
    report: (mac) => main.post({ type: "this-mac", mac }),
    ...(init.background && { agent: register("agent"), login: register("login") }),
    reach: (folder) => main.ask("reach", folder),
    run: runTool,
    spawn,
    clock: wallClock,
  });
  const inbox = notifications({
    api,
    deviceID,
    app: init,
    log,
    report: (message) => main.post(message),
    clock: wallClock,
  });

  const updates = appUpdates({
    feed: init.updates,
    api: init.api,
    fetch,
    session: identity.headers,
    version: init.version,
    build: init.build,
    os: init.os,
    data: init.data,
    cache: init.cache,
    log,
    hold: thisMac.holdForUpdate,
    release: thisMac.releaseHold,
    // The result of `signedAs` for the installed bundle is awaited first, so `unpack` doesn't
    // start on the archive if that fails.
    stage: async (archive) => unpack(archive, await signedAs(init.bundle, runTool), init.build, runTool),
    install: (bundle) => main.ask("install", bundle),
    ready: (ready) => main.post({ type: "update-ready", ready }),
    clock: wallClock,
  });

  // A callback closes a circle here: the refusals' interceptor must exist before the transport,
  // this Mac needs the transport, and the updates need this Mac's hold and release.
  refusals.onRefused(updates.refused);
  // `ended` is true when a session is over and false after a sign-in. This Mac hears of the end
  // before it is told to resume.
  identity.onSession((ended) => {
    if (ended) thisMac.signedOut();
    else updates.signedIn();
    thisMac.resume();
    inbox.changed(ended);
  });
  // Finishes at the service a sign-out that an earlier run left undone. It isn't awaited, so
  // starting up doesn't wait for the network.
  void identity.endLast(api);
  // Somebody may still be signed in from the last time. Both ask the service.
  thisMac.resume();
  inbox.changed(false);

  const signIn = browserSignIn(
    api,
    (url) => main.post({ type: "open-browser", url }),
    () => main.post({ type: "show-window" }),
    log,
  );
  const copies = clipboard(api, init.api, init.copies, (file) => main.ask("copy", file), fetch);
  const desktop = inProcess([
    implement(LocalComputerService, thisMac.service),
    implement(AppUpdateService, updates.service),
    implement(AppInfoService, appInfo(init)),
    implement(SignInService, signIn),
    implement(ClipboardService, copies),
  ]);
  const transport = route(api, desktop);
  // One promise for each page still open, resolved by the close of its port.
  const pages = new Set<Promise<void>>();

  return {
    connect: (port, page) => {
      void log("page:connected", { page });
      const closed = new Promise<void>((resolve) => port.addEventListener("close", () => resolve()));
      pages.add(closed);
      void closed.then(() => {
        pages.delete(closed);
        void log("page:closed", { page });
      });
      // Comes after the close listener is in place, so a page that leaves early still settles its
      // promise.
      serve(port, transport, [...services, ...desktopServices]);
    },
    notifications: inbox,
    actOnThisMac: (action) => thisMac.act(action),
    async finish() {
      // A port closes after the last of what was sent through it.
      await Promise.all(pages);
      // Waited for after the ports, because an open page can still send another press.
      await pressed.arrived();
      await inbox.settled();
    },
  };
}
