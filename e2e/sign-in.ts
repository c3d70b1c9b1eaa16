import { expect } from "@playwright/test";
import { lastCode } from "~/stand-ins/cloud/testing/client.ts";
import type { Launched } from "./launch.ts";

/** Signs in as a person does: the address (when it isn't there already), the code from the mail, and through. */
export async function signInByCode(
  { page, cloud }: Pick<Launched, "app" | "page" | "cloud">,
  address: string,
): Promise<void> {
  await page.getByLabel("Email address").fill(address);
  await page.getByRole("button", { name: "Continue with email" }).click();
  await page.getByLabel("Sign-in code").waitFor();
  await page.getByLabel("Sign-in code").fill(await lastCode(cloud.origin));
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  await expect(page).not.toHaveURL(/login/);
}
