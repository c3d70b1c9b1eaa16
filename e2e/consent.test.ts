/*
 * Sends the app to an authorization request while nobody is signed in, signs in as one person,
 * switches to another and allows it. The request has to survive both sign-ins, and only the person
 * who pressed Allow may end up with a grant.
 */
import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";
import { signInByCode } from "./sign-in.ts";

/**
 * The space in the state shows that it's returned encoded, as "a+word". A SHA-256 challenge in
 * base64url is 43 characters long.
 */
const asked = new URLSearchParams({
  client_id: "https://storyboard.example/client",
  redirect_uri: "https://storyboard.example/callback",
  response_type: "code",
  state: "a word",
  code_challenge: "a".repeat(43),
  code_challenge_method: "S256",
});

test("an outside program asks for access, and is let in once by whoever signs in for it", async () => {
  const zumo = await launch({ relayed: true });
  const { page, cloud, relay, opened } = zumo;
  await page.evaluate(
    (query) => void (location.href = `/oauth/authorize?${new URLSearchParams({ query })}`),
    String(asked),
  );
  await signInByCode(zumo, "jonas@tidewater.example");
  const heading = page.getByRole("heading", { name: /^Connect .Storyboard Desk/ });
  await expect(heading).toBeVisible();

  await page.getByRole("button", { name: "Sign out" }).click();
  await signInByCode(zumo, "maya@tidewater.example");
  await expect(heading).toBeVisible();
  // Approval has to succeed although its first answer is lost, and still leave one opened address
  // and one grant.
  relay!.break("AuthService/ApproveAuthorization", "answer lost");
  await page.getByRole("button", { name: "Allow" }).click();
  await expect(page.getByText("Allowed.")).toBeVisible();
  await expect
    .poll(opened)
    .toEqual([expect.stringMatching(/^https:\/\/storyboard\.example\/callback\?code=[\w-]+&state=a\+word$/)]);
  const { apiGrants, people } = cloud.cloud.state;
  expect(apiGrants.map(({ personId }) => people.find(({ id }) => id === personId)?.email)).toEqual([
    "maya@tidewater.example",
  ]);
});
