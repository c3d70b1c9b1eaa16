/** Set by the bundler: the service's public key for credentials, as PEM text, and whether the build uses it. */
// oxlint-disable-next-line no-underscore-dangle
declare const __CREDENTIAL_UPLOAD__: {
  readonly credentialUploadKey: string;
  readonly credentialUploadSwitch: boolean;
};
