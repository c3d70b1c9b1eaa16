/** Names the kind of upload and its version; both sides bind a sealed credential to it. */
const label = "zumo-credential-upload-v1";

/** What is authenticated beside a sealed credential, so that it can't be used for another place or provider. */
export function credentialUploadContext(organizationId: string, provider: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode([label, organizationId, provider].join("\0"));
}
