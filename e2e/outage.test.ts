import { expect } from "@playwright/test";
import { cutStreams } from "./cut-streams.ts";
import { launch, test } from "./launch.ts";
import { setNetwork } from "./network.ts";
import { field, openChat } from "./open-chat.ts";
import { press } from "./press.ts";
import { openStudio } from "./studio.ts";

const retryAfterSeconds = 3;

test("maintenance comes and goes: one call asks whether it is over, and then every screen reads again", async () => {
  const { page, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  await openStudio(page);
  const strip = page.getByText("Zumo is down for maintenance.");

  cloud.setFaults({
    "*": {
      code: "unavailable",
      headers: { "retry-after": String(retryAfterSeconds), "x-zumo-error-code": "maintenance" },
    },
  });
  // Streams that are already open wouldn't meet the new fault. Cutting them makes the app call
  // again and be refused.
  await cutStreams(cloud.origin);
  await expect(strip).toBeVisible();
  // Calls that were sent before the first refusal may still arrive.
  for (let seen = 0; seen !== cloud.callsOf("*"); await page.waitForTimeout(1000)) seen = cloud.callsOf("*");
  const [before, since] = [cloud.callsOf("*"), Date.now()];
  // A single caller that keeps to the header needs two full waits between its first and third
  // call. With a tenth taken off for timing, that is 2 × 3 × 1000 × 0.9 = 5400 ms. Several
  // callers, each asking for itself, would get to three sooner.
  await expect.poll(() => cloud.callsOf("*") - before).toBeGreaterThanOrEqual(3);
  // The page alone has several streams and queries that wait.
  expect(Date.now() - since).toBeGreaterThan(2 * retryAfterSeconds * 1000 * 0.9);

  // Counted before the fault is lifted, so that any rise afterwards comes from reading again.
  const sessions = cloud.callsOf("AuthService/GetSession");
  cloud.setFaults({});
  await expect(strip).toBeHidden();
  await expect.poll(() => cloud.callsOf("AuthService/GetSession")).toBeGreaterThan(sessions);
});

test("without a network, what is asked fails at once, and what was typed is kept", async () => {
  const zumo = await openChat();
  const { page } = zumo;
  const message = "The cups face the window";
  await setNetwork(zumo, false);
  await field(page).focus();
  await page.keyboard.type(message);
  await page.keyboard.press("Enter");
  await expect(page.getByText("Can’t reach Zumo. Check your connection.")).toBeVisible();
  await expect(field(page)).toHaveText(message);

  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Members" }).click();
  await expect(page.getByRole("button", { name: "Try again" })).toBeVisible();
  await setNetwork(zumo, true);
  await expect(page.getByText("Jonas Lindqvist")).toBeVisible();

  await page.getByRole("link", { name: "Back to app" }).click();
  await expect(field(page)).toHaveText(message);
  await press(field(page), "Enter");
  // Exactly one, so the attempt that failed must not have left a second copy.
  await expect(page.getByRole("log").getByText(message, { exact: true })).toHaveCount(1);
});

test("after sleep the streams are opened anew at once", async () => {
  const { app, page, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  await openStudio(page);
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  await page.getByRole("button", { name: "Select Shared", exact: true }).dblclick();
  const streams = [
    "EventService/WatchRepository",
    "SessionService/WatchSession",
    "SessionService/WatchWorkspace",
    "NotificationService/WatchInbox",
  ];
  const opened = () => streams.map(cloud.callsOf);
  // The smallest count is above zero only when every one of the four streams has been opened.
  await expect.poll(() => Math.min(...opened())).toBeGreaterThan(0);
  // Lets late openings settle, or they would pass for streams opened again after the sleep.
  await page.waitForTimeout(1000);
  const before = opened();
  await app.evaluate(({ powerMonitor }) => {
    powerMonitor.emit("suspend");
    powerMonitor.emit("resume");
  });
  // The service speaks on them, so without word of the sleep they would stay open.
  await expect.poll(() => streams.filter((_, index) => opened()[index]! <= before[index]!)).toEqual([]);
});
