interface Token {
  readonly value: string;
  /** Changes with every sign-in and sign-out. */
  readonly session: number;
  seenAt: number;
  /** A fresh token was asked for. */
  reported: boolean;
}

interface MediaOptions {
  readonly origin: string;
  readonly now: () => number;
  /** The token has not been confirmed for too long. */
  readonly onStale: () => void;
}

const trustMs = 45 * 60_000;
const cacheSize = 500;

/** Builds the addresses of people's pictures, and keeps them stable so that images never reload in vain. */
export class MediaAddresses {
  readonly #options: MediaOptions;
  readonly #cache = new Map<string, { readonly url: string; readonly token: Token }>();
  #session = 0;
  #token: Token = { value: "", session: 0, seenAt: 0, reported: false };
  #asked = 0;
  #applied = 0;

  constructor(options: MediaOptions) {
    this.#options = options;
  }

  /** No address built before a sign-in or sign-out is given again after it. */
  startSession(): void {
    this.#session++;
  }

  /** Takes the token from a session's answer; of two answers the one asked for later wins. */
  async track<Answer extends { readonly mediaToken: string }>(asked: Promise<Answer>): Promise<Answer> {
    const number = ++this.#asked;
    const answer = await asked;
    if (number < this.#applied) return answer;
    this.#applied = number;
    const seenAt = this.#options.now();
    if (answer.mediaToken === this.#token.value) this.#token.seenAt = seenAt;
    else {
      if (!answer.mediaToken) this.startSession();
      this.#token = { value: answer.mediaToken, session: this.#session, seenAt, reported: false };
    }
    return answer;
  }

  urlOf(path: string): string {
    const token = this.#token;
    const trusted = ({ seenAt }: Token): boolean => this.#options.now() - seenAt < trustMs;
    if (token.value && !trusted(token) && !token.reported) {
      token.reported = true;
      // Addresses are built while a screen renders, which must not start a fetch.
      setTimeout(this.#options.onStale);
    }
    const cached = this.#cache.get(path);
    if (cached && cached.token.session === this.#session && trusted(cached.token)) return cached.url;

    const media = `${this.#options.origin}/api/media/`;
    if (!token.value) return media + path;
    const url = media + token.value + path;
    this.#cache.delete(path);
    this.#cache.set(path, { url, token });
    const [oldest] = this.#cache.keys();
    if (this.#cache.size > cacheSize && oldest !== undefined) this.#cache.delete(oldest);
    return url;
  }
}
