import { expect, test, type Page } from "@playwright/test";
import { launch, type Launched } from "./launch.ts";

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

async function signInByCode({ page, cloud }: Launched, address: string): Promise<void> {
  await page.getByLabel("Email address").fill(address);
  await page.getByRole("button", { name: "Continue with email" }).click();
  await page.getByLabel("Sign-in code").fill(await codeFor(cloud.origin, page));
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  await expect(page).not.toHaveURL(/login/);
}

/** The page asks for the code; the mail with it lies in the service's outbox. */
async function codeFor(origin: string, page: Page): Promise<string> {
  await page.getByLabel("Sign-in code").waitFor();
  const mails = (await (await fetch(`${origin}/dev/outbox`)).json()) as { readonly code: string }[];
  return mails.at(-1)!.code;
}
