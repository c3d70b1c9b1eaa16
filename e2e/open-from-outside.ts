import type { Launched } from "./launch.ts";

/** Hands a link to the app as the system does when it is pressed elsewhere. */
export async function openFromOutside({ app }: Pick<Launched, "app">, link: string): Promise<void> {
  await app.evaluate((electron, address) => {
    electron.app.emit("open-url", { preventDefault() {} }, address);
  }, link);
}
