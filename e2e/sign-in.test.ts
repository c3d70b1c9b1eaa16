import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";
import { signInByCode } from "./sign-in.ts";

const maya = "maya@tidewater.example";

test("a person signs in with a code, and stays signed in through a restart", async () => {
  const zumo = await launch();
  await signInByCode(zumo, ` ${maya.toUpperCase()} `);
  await zumo.restart();
  await expect(zumo.page).not.toHaveURL(/login/);
});

test("what goes wrong is told in a sentence, and can be tried again", async () => {
  const zumo = await launch();
  const { page, cloud } = zumo;
  const ask = page.getByRole("button", { name: "Continue with email" });
  await page.getByLabel("Email address").fill(maya);

  cloud.setFaults({ "*": { cut: true } });
  await ask.click();
  await expect(page.getByRole("alert")).toHaveText("Can’t reach Zumo. Check your connection.");
  cloud.setFaults({});
  await ask.click();

  await page.getByLabel("Sign-in code").fill("12 34-56x");
  await expect(page.getByLabel("Sign-in code")).toHaveValue("123456");
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  await expect(page.getByRole("alert")).toHaveText(/^[A-Z][^{}]*\.$/);
  await expect(page.getByRole("button", { name: /^Resend in \d+s$/ })).toBeDisabled();

  await page.getByRole("button", { name: "Change email" }).click();
  await expect(page.getByRole("alert")).toHaveCount(0);
  await expect(page.getByLabel("Email address")).toHaveValue(maya);
});
