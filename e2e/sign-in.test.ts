/*
 * Checks how a person gets into the app and out of it: with a mailed code, through a browser tab,
 * and when the network or the service fails. Faults are set on the played cloud and lifted again,
 * and after an outage at the start the app has to go on without a press of any button. An address
 * without "login" in it counts as being let in.
 */
import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";
import { setNetwork } from "./network.ts";
import { signInByCode } from "./sign-in.ts";
import { openStudio } from "./studio.ts";

const maya = "maya@tidewater.example";

test("a person signs in with a code, and a restart changes neither that nor their signing out", async () => {
  const zumo = await launch();
  // As it comes from an address book: with marks of direction that nobody sees.
  await signInByCode(zumo, ` \u202A${maya.toUpperCase()}\u202C `);
  await zumo.restart();
  await openStudio(zumo.page);
  await zumo.page.getByRole("button", { name: /^Account menu/ }).click();
  await zumo.page.getByRole("menuitem", { name: "Sign out" }).click();
  await expect(zumo.page).toHaveURL(/login/);
  await zumo.restart();
  // Gives a session that wrongly survived a second to show itself. Without the pause the check
  // could pass on a login page that is about to be left.
  await zumo.page.waitForTimeout(1000);
  await expect(zumo.page.getByLabel("Email address")).toBeVisible();
});

test("a person signs in through a browser tab", async () => {
  const { page, opened } = await launch();
  await page.getByRole("button", { name: "Continue with Google" }).click();
  // The app's request to open a browser is recorded as an address. The test then plays the tab
  // itself, by posting the chosen email to that address as a form, and the app has to learn of it
  // on its own.
  await expect.poll(opened).toHaveLength(1);
  const tab = (await opened())[0]!;
  const chosen = await fetch(tab, { method: "POST", body: new URLSearchParams({ email: maya }) });
  expect(await chosen.text()).toContain("You’re signed in");
  await expect(page).not.toHaveURL(/login/);
});

test("who starts without a network, or during maintenance, is told so, and let in as soon as it is over", async () => {
  const zumo = await launch({ signedInAs: maya });
  const { cloud } = zumo;
  cloud.setFaults({ "*": { cut: true } });
  await zumo.restart();
  await setNetwork(zumo, false);
  await expect(zumo.page.getByText("Can’t reach Zumo. Check your connection.")).toBeVisible();
  await expect(zumo.page.getByText("invitation")).toHaveCount(0);
  await setNetwork(zumo, true);
  await expect(zumo.page).not.toHaveURL(/login/);

  // The service may fail while the network is there.
  cloud.setFaults({ "AuthService/GetSession": { code: "internal" } });
  // The fault is in place before the restart, so the app meets it when it first asks for its
  // session.
  await zumo.restart();
  await expect(zumo.page.getByText("Trying again…")).toBeVisible();
  cloud.setFaults({});
  await expect(zumo.page).not.toHaveURL(/login/);

  // The code is the same as in any outage. It's the error code in the header that makes the app
  // speak of maintenance.
  cloud.setFaults({
    "*": { code: "unavailable", headers: { "retry-after": "2", "x-zumo-error-code": "maintenance" } },
  });
  await zumo.restart();
  await expect(zumo.page.getByRole("heading", { name: "Zumo is down for maintenance" })).toBeVisible();
  cloud.setFaults({});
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

  // Only the digits stay: the space, the dash and the letter of "12 34-56x" go, which leaves
  // "123456".
  await page.getByLabel("Sign-in code").fill("12 34-56x");
  await expect(page.getByLabel("Sign-in code")).toHaveValue("123456");
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  // Takes any wording that starts with a capital, ends in a full stop and holds no braces, so a
  // raw error object would fail here.
  await expect(page.getByRole("alert")).toHaveText(/^[A-Z][^{}]*\.$/);
  await expect(page.getByRole("button", { name: /^Resend in \d+s$/ })).toBeDisabled();

  await page.getByRole("button", { name: "Change email" }).click();
  // Going back drops the complaint about the code but keeps the address, so that it only needs
  // correcting.
  await expect(page.getByRole("alert")).toHaveCount(0);
  await expect(page.getByLabel("Email address")).toHaveValue(maya);
});
