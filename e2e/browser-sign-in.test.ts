import { expect, test } from "@playwright/test";
import { launch } from "./launch.ts";

test("a person signs in through a browser tab", async () => {
  const { app, page } = await launch();
  // Stands for the system browser: the address that it would have opened.
  const opened = app.evaluate(
    ({ shell }) =>
      new Promise<string>((resolve) => {
        shell.openExternal = (address) => {
          resolve(address);
          return Promise.resolve();
        };
      }),
  );
  await page.getByRole("button", { name: "Continue with Google" }).click();
  const chosen = await fetch(await opened, {
    method: "POST",
    body: new URLSearchParams({ email: "maya@tidewater.example" }),
  });
  expect(await chosen.text()).toContain("You’re signed in");
  await expect(page).not.toHaveURL(/login/);
});
