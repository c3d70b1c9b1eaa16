/*
 * Renders the article about inviting people and managing members. It holds no state and computes
 * nothing: the text is fixed, and DocsArticle and DocsSection supply the heading structure and the
 * anchors. The section titles do more than label the text, as the anchors are derived from them
 * and docs-pages.ts repeats them for the list beside the article. The article links to the
 * Enterprise page where it explains the member limit.
 */
import { TextLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";
import { DocsArticle, DocsSection } from "./article.tsx";

/**
 * The description is the same sentence as the lead of the article below. They are two separate
 * strings, so a new wording has to be entered in both.
 */
export const docsInvitationsPage: SitePage = {
  title: "Invite your team | Zumo Docs",
  description: "Invite people to your organization and manage its members.",
  component: DocsInvitations,
};

/**
 * Titles must match the sections listed for "/docs/invitations" in docs-pages.ts, word for word
 * and in the same order. "Member limits", for example, gets the id "member-limits" here, and the
 * section list links to "#member-limits" from its own copy of the title. If only one copy is
 * reworded, that link no longer finds its heading. Some facts are also stated more than once: the
 * 7 days appear under the email, under expiry and under resending, and the choice between “Join”
 * and “Accept invitation” on iPhone is described in the sign-in article too. Change these
 * together.
 */
function DocsInvitations() {
  return (
    <DocsArticle title="Invite your team" lead="Invite people to your organization and manage its members.">
      <DocsSection title="Invite people to your organization">
        <p>Only admins can invite people. You can do it in Settings, in a Space, or while you set up Zumo.</p>
        <p>In Settings:</p>
        <ol>
          <li>Open Members and select “Invite people”.</li>
          <li>Enter the email address, and choose Admin or Member.</li>
          <li>Select “Send invitation”.</li>
        </ol>
        <p>The invitation is listed under Invitations as Pending until it is accepted.</p>
        <p>In a Space:</p>
        <ol>
          <li>Open the Space’s options menu and select People.</li>
          <li>Enter the email address under “Invite people”, and pick it from the list.</li>
          <li>Select “Add to Space”.</li>
        </ol>
        <p>
          The person is invited to the organization as a member, and joins the Space when they accept. Anyone
          in a Space can add people who already belong to the organization.
        </p>
        <p>Addresses that you enter during setup are invited when setup finishes.</p>
      </DocsSection>
      <DocsSection title="The invitation email">
        <p>
          The email goes to the address you entered, with the subject “You’re invited to an organization on
          Zumo”. It names you and the organization, and says that the invitation expires in 7 days.
        </p>
        <p>
          Its link leads to the app. The link alone neither signs anyone in nor accepts: the person must sign
          in there with the invited address.
        </p>
      </DocsSection>
      <DocsSection title="Accept an invitation">
        <ol>
          <li>Open Zumo on your Mac or iPhone.</li>
          <li>Sign in with the invited address and the six-digit code we send to it.</li>
          <li>Find the invitation. It names the organization and who invited you.</li>
          <li>Select “Join”, or “Decline”.</li>
        </ol>
        <p>
          After you join, Zumo opens your chat in the organization. If you are new to Zumo, the organization’s
          bot first asks a few questions, such as your name and what you make. You can skip them.
        </p>
        <p>Declining removes the invitation. An admin can invite you again.</p>
        <p>
          On iPhone, you see invitations after you sign in if you have no organization. If there are several,
          open one from the list, then select “Accept invitation” or “Decline”. If you already belong to an
          organization, open Settings, then Organization, and select “Accept” or “Decline” under Invitations.
        </p>
      </DocsSection>
      <DocsSection title="Expired and canceled invitations">
        <p>
          An invitation expires 7 days after it is sent. It can no longer be accepted then, and isn’t shown at
          sign-in.
        </p>
        <p>
          Admins can select “Resend” in Settings, under Members and Invitations, or in the Space’s People,
          where the address is marked “Invitation expired”. This sends the email again and gives the person
          another 7 days.
        </p>
        <p>
          Admins cancel an invitation in Settings, under Members and Invitations. Whoever opens its link then
          reads “This invitation is no longer available”.
        </p>
      </DocsSection>
      <DocsSection title="Member limits">
        <p>
          Every plan includes up to 15 members. An invitation that is pending doesn’t count; the person counts
          once they accept.
        </p>
        <p>
          When the organization is full, Zumo says so: to an admin who selects “Invite people” or “Resend”,
          and to the invited person who wants to join. Once an admin has made room by removing a member, that
          person can select “Join” again.
        </p>
        <p>
          For a larger team, ask us about an <TextLink to="/enterprise">Enterprise plan</TextLink>.
        </p>
      </DocsSection>
      <DocsSection title="Change a role or remove a member">
        <p>
          Admins do both in Settings, under Members. Choose Admin or Member for a person, or remove them and
          confirm with “Remove member”. Whoever is removed loses access, and can be invited again.
        </p>
        <p>
          An organization keeps at least one admin. The only admin can’t be removed or made a member until
          somebody else is an admin.
        </p>
        <p>
          A member whose App Store subscription pays for the organization’s plan can’t be removed until they
          cancel it in their iPhone’s settings. They can still leave.
        </p>
      </DocsSection>
      <DocsSection title="Leave an organization">
        <p>
          Open Settings, then Members. Select “Leave organization” next to your own name, and confirm with
          “Leave organization”. If you are the only admin, make another member an admin first.
        </p>
        <p>Leaving doesn’t cancel an App Store subscription that pays for the plan.</p>
      </DocsSection>
    </DocsArticle>
  );
}
