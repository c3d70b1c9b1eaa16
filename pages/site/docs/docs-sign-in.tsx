/*
 * Renders the article about signing in, from the invited address and the email code to choosing an
 * organization. It is fixed text without state, framed by DocsArticle and DocsSection, and it
 * links to the invitations article and the download page.
 */
import { TextLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";
import { DocsArticle, DocsSection } from "./article.tsx";

/**
 * The description repeats the lead of the article, so the two strings should be edited together.
 */
export const docsSignInPage: SitePage = {
  title: "Sign in | Zumo Docs",
  description: "Sign in to Zumo with the email address that was invited.",
  component: DocsSignIn,
};

/**
 * The four section titles must equal those listed for "/docs/sign-in" in docs-pages.ts, since the
 * links beside the article are made from that list: "Choose an organization" has to yield
 * "choose-an-organization" in both places. The explicit space before the link to the invitations
 * article keeps it apart from the word "under", as JSX would drop the line break between them.
 */
function DocsSignIn() {
  return (
    <DocsArticle title="Sign in" lead="Sign in to Zumo with the email address that was invited.">
      <DocsSection title="Use the invited email address">
        <p>
          Zumo is open by invitation only. Sign in with the address that received your access invitation or an
          invitation to an organization.
        </p>
        <p>
          Invitations belong to the address they were sent to. If you sign in with another one, you won’t see
          them. Admins can read how to send one under{" "}
          <TextLink to="/docs/invitations">Invite your team</TextLink>.
        </p>
      </DocsSection>
      <DocsSection title="Sign in with an email code">
        <ol>
          <li>Open Zumo on your Mac or iPhone.</li>
          <li>Enter your email address and select “Continue with email”.</li>
          <li>Find the six-digit sign-in code in the email we send you.</li>
          <li>Enter the code.</li>
        </ol>
        <p>
          A code works for 5 minutes. After that, select “Resend code” for a new one. If no email arrives, the
          address may not be the one that was invited.
        </p>
      </DocsSection>
      <DocsSection title="Choose an organization">
        <p>
          Once you have signed in, Zumo opens your organization. If you see “Choose an organization”, select
          the one you want to work in.
        </p>
        <p>
          An invitation that waits for you names the organization and who invited you. Select “Join” (“Accept
          invitation” on iPhone) or “Decline”.
        </p>
        <p>If you are new and no invitation is waiting, Zumo helps you set up an organization of your own.</p>
      </DocsSection>
      <DocsSection title="Where you can use Zumo">
        <p>
          Zumo runs on Mac and iPhone. There you sign in, accept an invitation, and manage your account and
          your organization’s members and billing.
        </p>
        <p>
          To work with your agents, <TextLink to="/download">download the Mac app</TextLink> or use the iPhone
          app.
        </p>
      </DocsSection>
    </DocsArticle>
  );
}
