/** The policy of the app's own pages; `scripts` are the hashes of the shell page's inline scripts. */
export function contentPolicy(
  servers: { readonly api: string; readonly bytes: string; readonly assets: string },
  scripts: readonly string[],
): string {
  const remote = [...new Set([servers.api, servers.bytes])].join(" ");
  return [
    "default-src 'self'",
    ["script-src 'self' 'wasm-unsafe-eval'", ...scripts.map((hash) => `'${hash}'`)].join(" "),
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' data: blob: https: ${remote}`,
    `media-src 'self' blob: https: ${remote}`,
    `font-src 'self' ${servers.assets}`,
    `connect-src 'self' ${remote} ${servers.assets}`,
    "worker-src 'self' blob:",
    "frame-src 'self' blob: app://frame",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ].join("; ");
}
