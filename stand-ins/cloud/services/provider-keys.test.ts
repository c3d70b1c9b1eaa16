/*
 * Seals provider keys the way a client does and checks what the service accepts, lists and stores.
 * The helper builds an envelope for one provider of the sample organization, and the test then
 * puts, orders and lists such keys as a signed-in person. The last check looks through the cloud's
 * whole state for the text of a key.
 */
import { constants, createCipheriv, publicEncrypt, randomBytes } from "node:crypto";
import { create, toBinary } from "@bufbuild/protobuf";
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { credentialUploadContext } from "~/packages/api/credential-upload.ts";
import {
  OrganizationService,
  ProviderSecretsSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { sampleOrganizations } from "~/packages/samples/studio.ts";
import { credentialPublicKey } from "~/scripts/credential-key.ts";
import { clientOf, failureOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const running = testCloud();
const organizationId = sampleOrganizations[0].id;

/**
 * Encrypts the secrets with a fresh AES key and wraps that key with the public RSA key. The
 * 16-byte tag goes at the end of the ciphertext, where the service cuts it off again.
 */
function sealed(provider: string, key: string, name = "api_key") {
  const [aesKey, nonce] = [randomBytes(32), randomBytes(12)];
  const cipher = createCipheriv("aes-256-gcm", aesKey, nonce);
  // The context is authenticated but not sent, so the service has to rebuild it from the
  // organization and provider of the request.
  cipher.setAAD(credentialUploadContext(organizationId, provider));
  const plain = toBinary(ProviderSecretsSchema, create(ProviderSecretsSchema, { secrets: { [name]: key } }));
  const ciphertext = Buffer.concat([cipher.update(plain), cipher.final(), cipher.getAuthTag()]);
  const wrapping = {
    key: credentialPublicKey(),
    oaepHash: "sha256",
    padding: constants.RSA_PKCS1_OAEP_PADDING,
  };
  return { nonce, wrappedKey: publicEncrypt(wrapping, aesKey), ciphertext };
}

test("a key is kept sealed, and opens only for the provider it was sealed for", async () => {
  const own = clientOf(OrganizationService, running.origin, await signIn(running.origin));
  // One envelope is used twice: refused under cadence, then accepted under lumenworks. That shows
  // the envelope itself was good.
  const credential = sealed("lumenworks", "lw-secret-key-7788");
  const elsewhere = await failureOf(own.putProviderKey({ organizationId, provider: "cadence", credential }));
  expect(elsewhere.code).toBe(Code.InvalidArgument);
  await own.putProviderKey({ organizationId, provider: "lumenworks", credential });
  await own.putProviderKey({
    organizationId,
    provider: "cadence",
    credential: sealed("cadence", "cd-key-1234"),
  });
  // The secret isn't named api_key, so its last4 is expected to be empty.
  const account = sealed("stagecraft", '{ "private": 1 }', "service_account");
  await own.putProviderKey({ organizationId, provider: "stagecraft", credential: account });
  // Only cadence is named. It moves to the front, and lumenworks and stagecraft follow in the
  // order they were added.
  await own.orderProviderKeys({ organizationId, providers: ["cadence"] });
  const { keys } = await own.listProviderKeys({ organizationId });
  expect(keys.map((one) => [one.provider, one.last4])).toEqual([
    ["cadence", "1234"],
    ["lumenworks", "7788"],
    ["stagecraft", ""],
  ]);
  // The search is for the middle of the lumenworks key, because its end, 7788, is stored openly as
  // last4.
  expect(JSON.stringify(running.cloud.state)).not.toContain("secret-key");
});
