/*
 * Checks the pure functions behind the interview's answers: reading addresses from a text, picking
 * the plans on offer, and grouping invitations that failed. None of them needs a page or a
 * service.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { OfferingSchema } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { parseInviteEmails } from "./invite-emails.ts";
import { offeredPlans } from "./offered-plans.ts";
import { groupFailures } from "./use-completion.ts";

// The first text holds the same address in two spellings and the person's own, which leaves two.
// In the second each piece is malformed, such as one with two at signs.
test.each([
  [
    "Ada@acme.example, ada@acme.example; ben@acme.example me@acme.example",
    ["ada@acme.example", "ben@acme.example"],
  ],
  ["ada@acme, a@b@acme.example, @acme.example, ada", []],
  ["\n ada@mail.acme.example\t", ["ada@mail.acme.example"]],
  ["", []],
])("%j invites %j", (text, emails) => {
  expect(parseInviteEmails(text, "me@acme.example")).toEqual(emails);
});

test("each family begins with its first paid plan, and one without any isn't offered", () => {
  // Prices are in millionths of a dollar, so 130 becomes 130000000n.
  const plan = (id: string, dollars: number) => ({
    plan: { id, priceMicros: BigInt(dollars * 1e6) },
    product: id,
  });
  const offering = create(OfferingSchema, {
    cards: [
      { family: "free", name: "Free", packages: [plan("free", 0)] },
      { family: "max", name: "Max", packages: [plan("gift", 0), plan("max-130", 130), plan("max-260", 260)] },
    ],
  });
  // The free family has no price but 0 and drops out. In the other, `gift` costs 0 and is passed
  // over for `max-130`.
  expect(offeredPlans(offering)).toMatchObject([{ id: "max", name: "Max", product: "max-130" }]);
  expect(offeredPlans(undefined)).toEqual([]);
});

test("invitations that fail alike are told together, with the settings where another try may help", () => {
  const full = new ConnectError("This organization is full", Code.ResourceExhausted, {
    "x-zumo-error-code": "organization_full",
  });
  const gone = new ConnectError("down", Code.Unavailable);
  const groups = groupFailures([
    { email: "ada@acme.example", error: full },
    { email: "ben@acme.example", error: gone },
    { email: "cleo@acme.example", error: full },
  ]);
  // Groups keep the order of their first address, so Cleo joins Ada ahead of Ben.
  expect(groups).toEqual([
    {
      emails: ["ada@acme.example", "cleo@acme.example"],
      message: "This organization is full.",
      settings: false,
    },
    { emails: ["ben@acme.example"], message: expect.stringMatching(/\.$/) as string, settings: true },
  ]);
});
