/*
 * Tests `sealEnvelope` against a running test service: a sealed key opens for its own provider
 * only, two seals of one input share nothing, and an unusable upload key stops the sealing.
 */
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { sampleOrganizations } from "~/packages/samples/studio.ts";
import { credentialPublicKey } from "~/scripts/credential-key.ts";
import { clientOf, failureOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { sealEnvelope } from "./credential-envelope.ts";

const running = testCloud();
const organizationId = sampleOrganizations[0].id;
/**
 * The ending "7788" is what the service later reports as `last4`.
 */
const input = { secrets: { api_key: "cd-secret-key-7788" }, settings: { region: "Europe" } };
/**
 * Writes the line breaks out as a backslash and "n", the one-line form that `bytesOfPem` has to
 * turn back.
 */
const uploadKey = credentialPublicKey().replaceAll("\n", String.raw`\n`);

test("the service opens a sealed key, for its own provider alone", async () => {
  const client = clientOf(OrganizationService, running.origin, await signIn(running.origin));
  const credential = await sealEnvelope(uploadKey, organizationId, "cadence", input);
  // The provider is part of the data that AES-GCM authenticates, so an envelope sealed for
  // "cadence" can't be opened as "lumenworks". That the same envelope succeeds next shows that
  // only the provider was wrong.
  const elsewhere = await failureOf(
    client.putProviderKey({ organizationId, provider: "lumenworks", credential }),
  );
  expect(elsewhere.code).toBe(Code.InvalidArgument);
  await client.putProviderKey({ organizationId, provider: "cadence", credential });
  const { keys } = await client.listProviderKeys({ organizationId });
  expect(keys).toMatchObject([{ provider: "cadence", last4: "7788", settings: { region: "Europe" } }]);
});

test("nothing of a seal is used again", async () => {
  // Both seals get identical input, so any difference comes from the fresh key, the fresh nonce
  // and the randomness of RSA-OAEP.
  const [first, second] = await Promise.all(
    [1, 2].map(() => sealEnvelope(uploadKey, organizationId, "cadence", input)),
  );
  for (const part of ["nonce", "wrappedKey", "ciphertext"] as const)
    expect(first![part]).not.toEqual(second![part]);
});

// `importKey` rejects bytes that aren't a valid key with a `DataError`, before anything is
// encrypted.
test.each(["", "-----BEGIN PUBLIC KEY-----\nbm90IGEga2V5\n-----END PUBLIC KEY-----"])(
  "without a usable upload key nothing is sealed: %j",
  async (unusable) => {
    await expect(sealEnvelope(unusable, organizationId, "cadence", input)).rejects.toMatchObject({
      name: "DataError",
    });
  },
);
