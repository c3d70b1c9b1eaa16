/*
 * Plays an app's quitting with an event emitter to check how finishFirst and restarter share one
 * AppLife. A quit marks the life as quitting and emits will-quit, whose listeners run at once and
 * in the order they were added.
 */
import { EventEmitter } from "node:events";
import { expect, test, vi } from "vitest";
import { appLife, finishFirst, restarter } from "./life.ts";

/** As the framework ends: what is put off quits later. */
function quittingApp(life: () => { readonly quit: () => void }) {
  const app = Object.assign(new EventEmitter(), {
    relaunch: vi.fn<() => void>(),
    end: vi.fn<() => void>(),
    quit() {
      life().quit();
      const event = { defaultPrevented: false, preventDefault: () => void (event.defaultPrevented = true) };
      app.emit("will-quit", event);
      if (!event.defaultPrevented) app.end();
    },
  });
  return app;
}

test.each([
  ["ends, and starts anew once, when all is finished", false],
  ["stays, when somebody has opened it again by then", true],
])("an app that restarts %s", async (_, isOpen) => {
  const life = appLife();
  const app = quittingApp(() => life);
  let finished = (): void => undefined;
  // This has to be added before restarter: the first will-quit is then already prevented when
  // restarter looks, and only the second one orders the relaunch.
  finishFirst(
    app,
    life,
    () => new Promise((resolve) => (finished = resolve)),
    () => isOpen,
  );
  restarter(app, life)();
  expect(app.end).not.toHaveBeenCalled();
  finished();
  await vi.waitFor(() => expect(isOpen ? !life.isQuitting() : app.end.mock.calls.length).toBeTruthy());
  expect(app.relaunch).toHaveBeenCalledTimes(isOpen ? 0 : 1);
  expect(app.end).toHaveBeenCalledTimes(isOpen ? 0 : 1);
});

test("a restart that a page held up is not made up for when the person quits later", () => {
  // Here quit emits nothing, so the test itself decides whether will-quit follows.
  const app = Object.assign(new EventEmitter(), { relaunch: vi.fn<() => void>(), quit: () => life.quit() });
  const life = appLife();
  const restart = restarter(app, life);
  restart();
  // Staying withdraws the wanted restart, so the next quit is an ordinary one.
  life.stay();
  app.quit();
  app.emit("will-quit", { defaultPrevented: false });
  expect(app.relaunch).not.toHaveBeenCalled();
  life.stay();

  restart();
  expect(app.relaunch).not.toHaveBeenCalled();
  app.emit("will-quit", { defaultPrevented: false });
  expect(app.relaunch).toHaveBeenCalledOnce();
});
