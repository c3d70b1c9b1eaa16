/*
 * Keeps an organization's own model provider keys: lists them, takes new ones in a sealed
 * envelope, and removes or reorders them. Reading asks for a member, changing for an admin, and
 * that check comes first in each method. The keys sit in an array on the organization record whose
 * order is the order of the list and which may be undefined until a first key is put. Methods that
 * alter it assign a new array and then call cloud.changed().
 */
import { constants, createDecipheriv, privateDecrypt } from "node:crypto";
import { fromBinary } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { credentialUploadContext } from "~/packages/api/credential-upload.ts";
import {
  type CredentialEnvelope,
  type OrganizationService,
  type ProviderSecrets,
  ProviderSecretsSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { credentialPrivateKey } from "~/scripts/credential-key.ts";
import { adminOf, memberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { modelProviders } from "../model-providers.ts";
import { refusal } from "../refusal.ts";

type ProviderMethods = Pick<
  ServiceImpl<typeof OrganizationService>,
  "listProviders" | "listProviderKeys" | "putProviderKey" | "deleteProviderKey" | "orderProviderKeys"
>;

/** Model providers, and the keys of their own that organizations bring. */
export function providerKeyMethods(cloud: Cloud): ProviderMethods {
  return {
    listProviders({ organizationId }, context) {
      // Called for its check alone; the list of providers is the same for each organization.
      memberOf(cloud, context, organizationId);
      return { providers: [...modelProviders] };
    },

    listProviderKeys({ organizationId }, context) {
      const { organization } = memberOf(cloud, context, organizationId);
      // The sealed text stays out of the answer. addedBy is stored as an id and turned into a name
      // at reading, undefined if no such person is found. A failedAt of 0 means no failure and is
      // left out.
      return {
        vaultEnabled: true,
        keys: (organization.providerKeys ?? []).map((key) => ({
          provider: key.provider,
          last4: key.last4,
          settings: { ...key.settings },
          createdAt: timestampFromMs(key.createdAt),
          addedBy: cloud.state.people.find((one) => one.id === key.addedBy)?.name,
          failedAt: key.failedAt ? timestampFromMs(key.failedAt) : undefined,
          failure: key.failure,
        })),
      };
    },

    putProviderKey({ organizationId, provider: id, credential }, context) {
      const { organization, person } = adminOf(cloud, context, organizationId);
      const provider = modelProviders.find((one) => one.id === id);
      if (!provider) throw refusal(Code.NotFound, "This provider is no longer available.");
      // Opening comes before anything is stored, so an envelope for another organization or
      // provider leaves the list as it was.
      const { secrets, settings } = opened(credential, organizationId, id);
      // Takes the first secret under whatever name it has. With no secrets this is an empty
      // string, which the length check below refuses.
      const key = Object.values(secrets)[0]?.trim() ?? "";
      // After trimming, 7 characters are refused and 8 pass. A key with the word "refused" in it
      // gets the same answer at any length.
      if (key.length < 8 || key.includes("refused"))
        throw refusal(Code.InvalidArgument, `${provider.name} refused this key. Check it and try again.`);
      // The opened secret itself isn't kept, only the ciphertext and up to four last characters:
      // "cd-key-1234" leaves "1234". The credential can't be undefined here, since opened() would
      // have thrown.
      const kept = {
        provider: id,
        // The end of any other secret says nothing to people.
        last4: (secrets["api_key"] ?? "").trim().slice(-4),
        settings,
        sealed: Buffer.from(credential!.ciphertext).toString("base64"),
        createdAt: cloud.now(),
        addedBy: person.id,
        failedAt: 0,
        failure: "",
      };
      const keys = organization.providerKeys ?? [];
      // A new key for a provider takes the place of the old one, so there is one per provider and
      // its position holds. A first key goes last.
      organization.providerKeys = keys.some((one) => one.provider === id)
        ? keys.map((one) => (one.provider === id ? kept : one))
        : [...keys, kept];
      cloud.changed();
      return { note: "New work uses it from now on." };
    },

    deleteProviderKey({ organizationId, provider }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      if (!organization.providerKeys?.some((one) => one.provider === provider))
        throw refusal(Code.NotFound, "This key was removed already.");
      organization.providerKeys = organization.providerKeys.filter((one) => one.provider !== provider);
      cloud.changed();
      return {};
    },

    orderProviderKeys({ organizationId, providers }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      // Providers that were left out go last, in the order they had.
      const placeOf = (provider: string) => providers.indexOf(provider) + 1 || providers.length + 1;
      // With providers ["cadence"], cadence gets place 1. Any other has index -1, which gives 0
      // and so falls through to 2. The sort is stable, so equal places keep their order.
      organization.providerKeys = organization.providerKeys?.toSorted(
        (one, other) => placeOf(one.provider) - placeOf(other.provider),
      );
      cloud.changed();
      return {};
    },
  };
}

/** Opens an envelope that was sealed for this organization and provider; any other fails. */
function opened(
  credential: CredentialEnvelope | undefined,
  organizationId: string,
  provider: string,
): ProviderSecrets {
  // The try covers the destructuring too, so a missing credential, a key that doesn't unwrap, a
  // wrong tag and unreadable contents all end in the same refusal.
  try {
    const { wrappedKey, nonce, ciphertext } = credential!;
    const key = privateDecrypt(
      { key: credentialPrivateKey(), oaepHash: "sha256", padding: constants.RSA_PKCS1_OAEP_PADDING },
      wrappedKey,
    );
    const decipher = createDecipheriv("aes-256-gcm", key, nonce, { authTagLength: 16 });
    // These bytes must equal the ones used in sealing. If organization or provider differ, the tag
    // doesn't match and final() throws.
    decipher.setAAD(credentialUploadContext(organizationId, provider));
    // The last 16 bytes are the tag and the rest is data: 50 bytes are 34 of data and 16 of tag.
    decipher.setAuthTag(ciphertext.subarray(-16));
    // What update() returns isn't verified yet. Only final() checks the tag, so parsing has to
    // wait until after it.
    const plain = Buffer.concat([decipher.update(ciphertext.subarray(0, -16)), decipher.final()]);
    return fromBinary(ProviderSecretsSchema, plain);
  } catch {
    throw refusal(Code.InvalidArgument, "This key couldn’t be opened. Update Zumo and try again.");
  }
}
