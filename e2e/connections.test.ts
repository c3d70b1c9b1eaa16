/*
 * Starts connecting two outside accounts before either is allowed, then plays the browser's part
 * for both and hands the results back to the app as links. The first is made to fail and the
 * second has to succeed in the same page. After that the app is turned off for the whole
 * organization, which stops new connections but still lets the person disconnect the existing one.
 */
import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";

test("a person connects an outside account in their browser, and an admin turns its app off", async () => {
  const { app, page, cloud, opened } = await launch({ signedInAs: "maya@tidewater.example" });
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("link", { name: "Connections" }).click();
  await page.getByRole("button", { name: "Connect Mail" }).click();
  await expect(page.getByText("Finish connecting Mail in your browser.")).toBeVisible();
  const calendar = page.getByRole("region", { name: "Calendar" });
  await page.getByRole("button", { name: "Connect Calendar", exact: true }).click();
  await expect(page.getByText("Finish connecting Calendar in your browser.")).toBeVisible();

  // Stands for the person in the browser: loads the page, then posts its form. The redirect isn't
  // followed, because its location is meant for the app, which gets it through the "open-url"
  // event that macOS would raise. The handler is given a bare event with preventDefault.
  const allow = async (address: string) => {
    expect(await (await fetch(address)).text()).toContain("<button>Allow</button>");
    const answer = await fetch(address, { method: "POST", redirect: "manual" });
    await app.evaluate(
      (electron, link) => void electron.app.emit("open-url", { preventDefault() {} }, link),
      answer.headers.get("location")!,
    );
  };
  // Both addresses are needed before either is allowed, and they're taken in the order of the
  // clicks: Mail, then Calendar.
  await expect.poll(opened).toHaveLength(2);
  const [toMail, toCalendar] = await opened();
  // Only the first answer meets this fault; it's lifted once the failure shows, so that the second
  // can finish.
  cloud.setFaults({ "ConnectionService/FinishConnection": { code: "unavailable" } });
  await allow(toMail!);
  await expect(page.getByRole("heading", { name: "Not connected" })).toBeVisible();
  cloud.setFaults({});
  // The page that is still open for the first account takes the second, and goes back to where both began.
  await allow(toCalendar!);
  await expect(calendar).toContainText("Connected · maya@tidewater.example");
  await expect(page.getByText("Finish connecting")).toBeHidden();

  await calendar.getByRole("button", { name: "More for Calendar" }).click();
  await page.getByRole("menuitem", { name: "Turn off for Tidewater Studio" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Turn off" }).click();
  await expect(calendar).toContainText("Turned off by an admin");
  await expect(page.getByRole("button", { name: "Connect Calendar", exact: true })).toBeHidden();

  await calendar.getByRole("button", { name: "Disconnect Calendar" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Disconnect" }).click();
  await expect(page.getByText("Calendar disconnected")).toBeVisible();
  await expect(calendar.getByRole("button", { name: "Disconnect Calendar" })).toBeHidden();
});
