import { EventEmitter } from "node:events";
import { expect, test, vi } from "vitest";
import { appLife, restarter } from "./life.ts";

test("a restart that a page held up is not made up for when the person quits later", () => {
  const app = Object.assign(new EventEmitter(), { relaunch: vi.fn<() => void>(), quit: () => life.quit() });
  const life = appLife();
  const restart = restarter(app, life);
  restart();
  life.stay();
  app.quit();
  app.emit("will-quit");
  expect(app.relaunch).not.toHaveBeenCalled();
  life.stay();

  restart();
  expect(app.relaunch).not.toHaveBeenCalled();
  app.emit("will-quit");
  expect(app.relaunch).toHaveBeenCalledOnce();
});
