/*
 * Signs a person in with Google or Apple by way of the system browser. An attempt first listens on
 * this computer, then has the API start the sign-in, opens the address it returns and waits for
 * the browser to bring back a code, which `finish` exchanges through the API. One abort signal
 * runs through all these steps; the caller, the time limit or a newer attempt can trigger it.
 * `cancelCurrent` is the state that attempts share, and it belongs to the latest one.
 */
import { createHash, randomBytes } from "node:crypto";
import { Code, ConnectError, createClient, type ServiceImpl, type Transport } from "@connectrpc/connect";
import { AuthService, SignInProvider } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import type { SignInService } from "~/packages/api/gen/zumo/desktop/v1/sign_in_pb.ts";
import type { Log } from "~/src/shared/log.ts";
import { listenForCallback } from "./sign-in-callback.ts";

/**
 * `key` goes into log events and the callback's path, `name` into the messages that people read.
 */
interface Provider {
  readonly key: string;
  readonly name: string;
}

/**
 * A provider without an entry here is refused as an invalid argument before a running attempt is
 * disturbed.
 */
const providers: Partial<Record<SignInProvider, Provider>> = {
  [SignInProvider.GOOGLE]: { key: "google", name: "Google" },
  [SignInProvider.APPLE]: { key: "apple", name: "Apple" },
};

/**
 * Ten minutes for the whole attempt, including the exchange with the API.
 */
const timeLimitMs = 600_000;

/** Signs people in through the system browser, one attempt at a time. */
export function browserSignIn(
  api: Transport,
  openBrowser: (url: string) => void,
  signedIn: () => void,
  log: Log,
): ServiceImpl<typeof SignInService> {
  const auth = createClient(AuthService, api);
  let cancelCurrent: (() => void) | undefined;

  return {
    signInInBrowser: async ({ provider: id }, { signal }) => {
      const provider = providers[id];
      if (!provider) throw new ConnectError("Choose Google or Apple.", Code.InvalidArgument);
      const { key, name } = provider;

      // The older attempt is aborted before this one takes its place in `cancelCurrent`.
      cancelCurrent?.();
      const attempt = new AbortController();
      const cancel = (): void =>
        attempt.abort(new ConnectError(`${name} sign-in was canceled.`, Code.Canceled));
      cancelCurrent = cancel;
      signal.addEventListener("abort", cancel);
      // A signal keeps the reason of its first abort, so a timeout after a cancellation changes
      // nothing.
      const timer = setTimeout(() => {
        attempt.abort(new ConnectError(`${name} sign-in took too long. Try again.`, Code.DeadlineExceeded));
      }, timeLimitMs);
      try {
        await signIn(id, provider, attempt.signal);
        void log(`${key}:signed-in`);
        signedIn();
        return {};
      } catch (error) {
        void log(`${key}:failed`, { error: String(error) });
        throw error;
      } finally {
        clearTimeout(timer);
        signal.removeEventListener("abort", cancel);
        // A cancelled attempt gets here after its successor has registered. If Apple replaced
        // Google, `cancelCurrent` is already Apple's and must stay, or a third attempt couldn't
        // cancel it.
        if (cancelCurrent === cancel) cancelCurrent = undefined;
      }
    },
  };

  async function signIn(id: SignInProvider, { key, name }: Provider, attempt: AbortSignal): Promise<void> {
    const state = randomBytes(32).toString("base64url");
    // The verifier stays here until the exchange. The start call carries only its SHA-256 hash, so
    // the code is tied to whoever holds the verifier.
    const codeVerifier = randomBytes(32).toString("base64url");
    const codeChallenge = createHash("sha256").update(codeVerifier).digest("base64url");

    // Runs while the browser's request is open. An error thrown here shows the browser the failure
    // page and also rejects `callback.answered`.
    const finish = async (query: URLSearchParams): Promise<void> => {
      // Checked before anything else in the query, so an error that comes with a foreign state
      // isn't taken for the provider's refusal.
      if (query.get("state") !== state) {
        void log(`${key}:state-mismatch`);
        throw new ConnectError(`${name} sign-in didn’t finish. Try again.`, Code.Aborted);
      }
      const code = query.get("code");
      // An error outweighs a code beside it. With neither, `refusal` gets null and falls to its
      // default.
      if (code === null || query.has("error")) throw refusal(query.get("error"), name);
      await auth.finishBrowserSignIn({ code, codeVerifier }, { signal: attempt });
    };

    const path = `/${randomBytes(16).toString("hex")}/${key}`;
    // Listening comes before the start call, because the port in `redirectUri` is known only then.
    const callback = await listenForCallback(path, finish, attempt);
    try {
      const { redirectUri } = callback;
      const { url } = await auth.startBrowserSignIn(
        { provider: id, redirectUri, state, codeChallenge },
        { signal: attempt },
      );
      void log(`${key}:started`);
      openBrowser(url);
      await callback.answered;
    } finally {
      // Runs after a failed start too, so no attempt leaves its port open.
      callback.close();
    }
  }
}

/** The provider's refusal, as the browser brought it back. */
function refusal(error: string | null, name: string): ConnectError {
  switch (error) {
    case "canceled":
      return new ConnectError(`${name} sign-in was canceled.`, Code.Canceled);
    case "plus":
      return new ConnectError(
        "Email addresses with a + can’t be used for new Zumo accounts. Use the address without the + part.",
        Code.PermissionDenied,
      );
    case "apple":
      return new ConnectError(
        "Apple sign-in didn’t finish. Try again, or use an email code.",
        Code.PermissionDenied,
      );
    case "linked":
      return new ConnectError("This Zumo account uses a different Apple Account.", Code.PermissionDenied);
    case "untrusted":
      return new ConnectError(
        "Apple sign-in only works with an iCloud address. Use an email code instead.",
        Code.PermissionDenied,
      );
    // Takes null and words without a case of their own.
    default:
      return new ConnectError(
        `${name} sign-in didn’t finish. Make sure you have an invitation, or use an email code.`,
        Code.PermissionDenied,
      );
  }
}
