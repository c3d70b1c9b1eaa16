/*
 * Signs people in with a mailed code or through the browser, and keeps codes, browser attempts and
 * sign-ins in the shared cloud state. Both ways end in `signInPerson`, which adds a person for a
 * new address, stores a digest of the token and hands out the token itself. `requestCode` comes
 * before `verifyCode`, and the challenge it returns ties the two together. A browser sign-in is
 * started with a hashed verifier and finished with the verifier itself, within ten minutes.
 */
import { createHash, randomBytes, randomInt, randomUUID } from "node:crypto";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { type AuthService, SignInProvider } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { callerOf, tokenDigest, workspacesOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { checkedAddress, normalAddress } from "../email-address.ts";
import { sendMail } from "../mail.ts";
import { mediaToken } from "../media-token.ts";
import type { CodeRecord, PersonRecord, SignInRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

/**
 * The mail in `requestCode` states these ten minutes in words, so change both together.
 */
const codeLifeMs = 10 * 60_000;
const resendMs = 30_000;
const codesPerHour = 6;
/**
 * Counts wrong guesses for one code, not for an address; a new code starts again at zero.
 */
const triesPerCode = 5;
const browserSignInLifeMs = 10 * 60_000;
const plusSentence =
  "Email addresses with a + can’t be used for new Zumo accounts. Use the address without the + part.";

type SignInMethods = Pick<
  ServiceImpl<typeof AuthService>,
  | "requestCode"
  | "verifyCode"
  | "getSession"
  | "signOut"
  | "startBrowserSignIn"
  | "finishBrowserSignIn"
  | "signInWithApple"
>;

export function signInMethods(cloud: Cloud): SignInMethods {
  const { state } = cloud;
  return {
    requestCode({ email: typed }) {
      const email = checkedAddress(typed);
      // Only new addresses are held to this rule; someone who already has an account with a + can
      // still get a code.
      if (email.includes("+") && !personByEmail(cloud, email))
        throw refusal(Code.InvalidArgument, plusSentence);
      const now = cloud.now();
      const waitMs = codeWaitMs(
        state.codes.filter((one) => one.email === email),
        now,
      );
      if (waitMs > 0)
        throw refusal(Code.ResourceExhausted, "Wait a moment before asking for another code.", {
          retryAfterSeconds: Math.ceil(waitMs / 1000),
        });
      // The upper bound is exclusive, so the number is 0 to 999999. It is kept as padded text, as
      // 42 has to be compared as "000042".
      const code = String(randomInt(1_000_000)).padStart(6, "0");
      const challenge = randomUUID();
      // Codes stay for an hour although they work for ten minutes, because `codeWaitMs` counts the
      // last hour. Dropping them sooner would loosen the hourly limit. New ones go at the end,
      // which keeps the list oldest first.
      state.codes = [
        ...state.codes.filter((one) => now - one.sentAt < 60 * 60_000),
        { challenge, email, code, sentAt: now, tries: 0, used: false },
      ];
      sendMail(cloud, {
        to: email,
        subject: "Your Zumo sign-in code",
        text: `Your code is ${code}. It works for 10 minutes.`,
        code,
      });
      return { challenge };
    },

    verifyCode({ email, code, challenge }, context) {
      // The challenge and the address must belong to the same record, so a code can't be used for
      // another address.
      const sent = state.codes.find(
        (one) => one.challenge === challenge && one.email === normalAddress(email),
      );
      if (!sent)
        throw refusal(Code.InvalidArgument, "This code doesn’t belong to this address. Request a new code.");
      // At exactly ten minutes nothing is left and the code is refused. This check precedes the
      // count of tries, so `leftMs` is positive when it is given as the waiting time.
      const leftMs = sent.sentAt + codeLifeMs - cloud.now();
      if (sent.used || leftMs <= 0)
        throw refusal(Code.InvalidArgument, "This code no longer works. Request a new code.");
      if (sent.tries >= triesPerCode)
        throw refusal(Code.ResourceExhausted, "Too many attempts. Request a new code later.", {
          retryAfterSeconds: Math.ceil(leftMs / 1000),
        });
      // The miss is counted before the refusal is thrown. Five wrong guesses bring `tries` to 5,
      // and the sixth call stops at the check above even with the right code.
      if (sent.code !== code) {
        sent.tries += 1;
        cloud.changed();
        throw refusal(Code.InvalidArgument, "That code isn’t right. Check the email and try again.");
      }
      // Spent before the sign-in is made, so it works once. `signInPerson` reports the change,
      // which covers this field too.
      sent.used = true;
      return { sessionToken: signInPerson(cloud, context, sent.email) };
    },

    getSession(_, context) {
      const caller = callerOf(cloud, context);
      // Somebody who isn't signed in gets the sign-up options instead of a refusal, so this can be
      // asked before any sign-in.
      if (!caller) return { signupOpen: true, nativeGoogleEnabled: true, nativeAppleEnabled: true };
      const { person, signIn } = caller;
      // Asking for the session also counts as using it, so this read writes to the state.
      signIn.lastUsedAt = cloud.now();
      cloud.changed();
      const organization = state.organizations.find((one) => one.id === signIn.organizationId);
      return {
        user: { id: person.id, email: person.email, name: person.name },
        activeOrganizationId: signIn.organizationId,
        activeWorkspaceId: signIn.workspaceId,
        needsOnboarding: person.needsOnboarding && !isInvitedNewcomer(cloud, person),
        needsIntroduction: person.needsIntroduction,
        restricted: person.restricted,
        mediaToken: mediaToken(cloud),
        memberLimit: organization?.memberLimit ?? 0,
        signupOpen: true,
        nativeGoogleEnabled: true,
        nativeAppleEnabled: true,
      };
    },

    signOut(_, context) {
      const caller = callerOf(cloud, context);
      // Compares the record itself, so other sign-ins of the same person stay. Without a caller
      // nothing matches and the call still succeeds.
      state.signIns = state.signIns.filter((one) => one !== caller?.signIn);
      cloud.changed("sign-ins");
      return {};
    },

    startBrowserSignIn({ provider, redirectUri, state: word, codeChallenge }) {
      if (provider !== SignInProvider.GOOGLE && provider !== SignInProvider.APPLE)
        throw refusal(Code.InvalidArgument, "Choose Google or Apple.");
      // A SHA-256 digest has 32 bytes, which is 43 characters in base64url without padding. That
      // is the form `finishBrowserSignIn` computes from the verifier.
      if (!isLoopback(redirectUri) || !word || !/^[\w-]{43}$/.test(codeChallenge))
        throw refusal(Code.InvalidArgument, "This sign-in can’t be started. Try again.");
      const now = cloud.now();
      const id = randomUUID();
      // Attempts that ran out are cleared only here, when another one starts;
      // `finishBrowserSignIn` therefore checks the age itself.
      state.browserSignIns = [
        ...state.browserSignIns.filter((one) => now - one.startedAt < browserSignInLifeMs),
        {
          id,
          provider: provider === SignInProvider.GOOGLE ? "google" : "apple",
          redirectUri,
          state: word,
          codeChallenge,
          startedAt: now,
          code: "",
          email: "",
          used: false,
        },
      ];
      cloud.changed();
      return { url: `${cloud.origin()}/sign-in?attempt=${id}` };
    },

    finishBrowserSignIn({ code, codeVerifier }, context) {
      const attempt = state.browserSignIns.find((one) => code !== "" && one.code === code);
      // Worked out before the attempt is marked as used; the other way round, every attempt would
      // look spent.
      const isFresh = attempt && !attempt.used && cloud.now() - attempt.startedAt < browserSignInLifeMs;
      // Any exchange spends the code, so that a stolen one can't be tried twice.
      if (attempt) attempt.used = true;
      cloud.changed();
      // The verifier is hashed into the same form as the challenge given at the start. A wrong
      // verifier also spends the code, as the attempt is already marked by now.
      const challenge = createHash("sha256").update(codeVerifier).digest("base64url");
      if (!isFresh || attempt.codeChallenge !== challenge)
        throw refusal(Code.PermissionDenied, "This sign-in no longer works. Try again.");
      return { sessionToken: signInPerson(cloud, context, attempt.email) };
    },

    signInWithApple() {
      throw refusal(Code.Unimplemented, "Sign in with Apple works in the browser here.");
    },
  };
}

/** Signs in whoever owns the address, a newcomer included, and gives the token. */
function signInPerson(cloud: Cloud, context: HandlerContext, email: string): string {
  // The caller gets the only plain copy of the token. The record holds its digest, so the token
  // can't be read back from the state.
  const token = randomBytes(32).toString("base64url");
  const person = personByEmail(cloud, email) ?? addPerson(cloud, email);
  // The first workspace in the list becomes the active one; a newcomer may have none yet.
  const [workspace] = workspacesOf(cloud, person.id);
  const agent = context.requestHeader.get("user-agent") ?? "";
  const signIn: SignInRecord = {
    id: randomUUID(),
    tokenDigest: tokenDigest(token),
    personId: person.id,
    client: agent.startsWith("Zumo-Desktop/") ? "desktop" : "browser",
    operatingSystem: "macOS",
    browser: "",
    model: "",
    signedInAt: cloud.now(),
    lastUsedAt: cloud.now(),
    organizationId: workspace?.organizationId ?? "",
    workspaceId: workspace?.id ?? "",
  };
  cloud.state.signIns.push(signIn);
  cloud.changed("sign-ins");
  return token;
}

/**
 * Doesn't report the change itself: `signInPerson` does that once the sign-in is stored as well.
 */
function addPerson(cloud: Cloud, email: string): PersonRecord {
  const person: PersonRecord = {
    id: randomUUID(),
    email,
    name: "",
    imageId: "",
    restricted: false,
    needsOnboarding: true,
    needsIntroduction: false,
  };
  cloud.state.people.push(person);
  return person;
}

/**
 * Compares exactly, so the address must already be in the form in which it is stored.
 */
function personByEmail(cloud: Cloud, email: string): PersonRecord | undefined {
  return cloud.state.people.find((one) => one.email === email);
}

/** Somebody who was invited sees the invitation before setting up anything of their own. */
function isInvitedNewcomer(cloud: Cloud, person: PersonRecord): boolean {
  // Holds back onboarding in `getSession` only while an invitation is still open. Once the person
  // belongs to an organization, or the invitation runs out, their own `needsOnboarding` decides
  // again.
  const { invitations, organizations } = cloud.state;
  return (
    invitations.some((one) => one.email === person.email && one.expiresAt > cloud.now()) &&
    !organizations.some((one) => one.members.some((member) => member.personId === person.id))
  );
}

/**
 * Gives the milliseconds until another code may be sent; zero or less means now. With one code
 * sent 12 seconds ago the wait is 18,000. With six in the last hour, the first 50 minutes ago and
 * the last 5 minutes ago, the resend pause is over but the hourly limit leaves 600,000.
 */
function codeWaitMs(sent: readonly CodeRecord[], now: number): number {
  const recent = sent.filter((one) => now - one.sentAt < 60 * 60_000);
  const resendAt = Math.max(0, ...recent.map((one) => one.sentAt + resendMs));
  // Takes the first entry as the oldest, which holds because `requestCode` appends. Another order
  // would give a wrong waiting time.
  const hourlyAt = recent.length < codesPerHour ? 0 : recent[0]!.sentAt + 60 * 60_000;
  return Math.max(resendAt, hourlyAt) - now;
}

function isLoopback(address: string): boolean {
  return URL.canParse(address) && /^http:\/\/127\.0\.0\.1:\d+\//.test(address);
}
