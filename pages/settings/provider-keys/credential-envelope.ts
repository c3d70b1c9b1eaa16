import { create, type MessageInitShape, toBinary } from "@bufbuild/protobuf";
import { credentialUploadContext } from "~/packages/api/credential-upload.ts";
import {
  type CredentialEnvelopeSchema,
  type ProviderSecrets,
  ProviderSecretsSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";

export type ProviderInput = Pick<ProviderSecrets, "secrets" | "settings">;
type Envelope = MessageInitShape<typeof CredentialEnvelopeSchema>;

/**
 * Seals what a person typed so that only the service can read it, and only for this organization and provider.
 * The key is the service's public one, as PEM text.
 */
export async function sealEnvelope(
  uploadKey: string,
  organizationId: string,
  provider: string,
  input: ProviderInput,
): Promise<Envelope> {
  const publicKey = await crypto.subtle.importKey(
    "spki",
    bytesOfPem(uploadKey),
    { name: "RSA-OAEP", hash: "SHA-256" },
    false,
    ["encrypt"],
  );
  const key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, true, ["encrypt"]);
  const rawKey = new Uint8Array(await crypto.subtle.exportKey("raw", key));
  const nonce = crypto.getRandomValues(new Uint8Array(12));
  const plain = toBinary(ProviderSecretsSchema, create(ProviderSecretsSchema, input));
  try {
    const additionalData = credentialUploadContext(organizationId, provider);
    const ciphertext = await crypto.subtle.encrypt(
      { name: "AES-GCM", iv: nonce, additionalData },
      key,
      plain,
    );
    const wrappedKey = await crypto.subtle.encrypt({ name: "RSA-OAEP" }, publicKey, rawKey);
    return { nonce, wrappedKey: new Uint8Array(wrappedKey), ciphertext: new Uint8Array(ciphertext) };
  } finally {
    rawKey.fill(0);
    plain.fill(0);
  }
}

/** Build settings carry the text in one line, with "\n" written out. */
function bytesOfPem(text: string): Uint8Array<ArrayBuffer> {
  const base64 = text
    .replaceAll(String.raw`\n`, "\n")
    .replaceAll(/-----[^-\n]*-----/g, "")
    .replaceAll(/\s/g, "");
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
}
