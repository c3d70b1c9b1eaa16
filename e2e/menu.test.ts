import { expect } from "@playwright/test";
import type { MenuItem } from "electron";
import { launch, test } from "./launch.ts";

test("the menu runs the page's commands, and opens the window for them", async () => {
  const { app, page, opened } = await launch();
  const choose = (label: string) =>
    app.evaluate(({ Menu }, wanted) => {
      const items = Menu.getApplicationMenu()!.items.flatMap(({ submenu }) => submenu?.items ?? []);
      items.find((item: MenuItem) => item.label === wanted)!.click();
    }, label);
  // The page registers a runner of its own while it starts, in place of this one.
  await expect(async () => {
    await page.evaluate(answer);
    for (const label of ["About Zumo", "Check for Updates…", "Close Tab"]) await choose(label);
    await expect
      .poll(() => page.evaluate(ran), { timeout: 1000 })
      .toEqual(["app.about", "app.update", "files.close"]);
  }).toPass();
  await choose("Help Center");
  expect(await opened()).toEqual(["https://www.zumo.example/docs"]);

  await choose("Close");
  await expect.poll(() => app.windows().length).toBe(0);
  const next = app.waitForEvent("window");
  await choose("Keyboard Shortcuts");
  await (await next).waitForURL(/login/);
});

/** Runs in the page: notes the commands it is given. */
function answer(): void {
  const commands: string[] = [];
  Object.assign(window, { commands });
  window.zumoDesktop?.answerMenu((command) => void commands.push(command));
}

/** Runs in the page. */
function ran(): readonly string[] {
  return (window as unknown as { readonly commands: readonly string[] }).commands;
}
