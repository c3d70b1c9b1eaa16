/** Network errors by their name, as the app gets them in "did-fail-load" and from a rejected load. */
const codes = {
  ERR_FAILED: -2,
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_UNEXPECTED: -9,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_EMPTY_RESPONSE: -324,
};
export type LoadErrorCode = keyof typeof codes;

export class LoadError extends Error {
  readonly code: LoadErrorCode;
  readonly errno: number;
  readonly url: string;

  constructor(code: LoadErrorCode, url: string) {
    super(`${code} (${codes[code]}) loading '${url}'`);
    this.code = code;
    this.errno = codes[code];
    this.url = url;
  }
}

/** From Chromium's text, such as "net::ERR_FAILED". */
export function loadErrorCode(text: string): LoadErrorCode {
  const name = text.replace("net::", "");
  return name in codes ? (name as LoadErrorCode) : "ERR_FAILED";
}
