import type { PutProviderKeyResponse } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { type ProviderInput, sealEnvelope } from "./credential-envelope.ts";

// oxlint-disable-next-line no-underscore-dangle
const { credentialUploadKey, credentialUploadSwitch } = __CREDENTIAL_UPLOAD__;

/** Keys can be added and replaced, not just removed. */
export function keyStorageAvailable(vaultEnabled: boolean): boolean {
  return vaultEnabled && credentialUploadSwitch;
}

/** Hands the service a provider's key, which it checks with the provider before it keeps it. */
export async function sealProviderCredential(
  organizationId: string,
  provider: string,
  input: ProviderInput,
): Promise<PutProviderKeyResponse> {
  const credential = await sealEnvelope(credentialUploadKey, organizationId, provider, input);
  return organizationClient.putProviderKey({ organizationId, provider, credential });
}
