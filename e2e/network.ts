import type { Launched } from "./launch.ts";

/**
 * Takes the Mac's network away, or gives it back: the service can't be reached, and the page is told so. The framework's
 * own switch would also cut what connects a page to the app where the stand-in runs.
 */
export async function setNetwork({ page, cloud }: Pick<Launched, "page" | "cloud">, isOn: boolean) {
  cloud.setFaults(isOn ? {} : { "*": { cut: true } });
  await page.evaluate((onLine) => {
    Object.defineProperty(navigator, "onLine", { configurable: true, value: onLine });
    dispatchEvent(new Event(onLine ? "online" : "offline"));
  }, isOn);
}
