/*
 * Holds the privacy policy as a page object: title, description and the component that renders the
 * text. The component composes LegalPage and LegalSection, which supply the headings and the date.
 * The wording is fixed except for one sentence about analytics, which depends on a site flag.
 */
import { siteFlags } from "../flags.ts";
import { MailLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";
import { LegalPage, LegalSection } from "./legal-page.tsx";

/**
 * PrivacyPolicy is declared further down, which works because function declarations are hoisted.
 * As a const arrow function it would have to move above this object, or loading the module would
 * throw. The title here goes to the document head and carries the site's name, while the heading
 * on the page is passed to LegalPage separately, so renaming the policy means changing both.
 */
export const privacyPolicyPage: SitePage = {
  title: "Privacy Policy | Zumo",
  description: "Zumo privacy policy.",
  component: PrivacyPolicy,
};

/**
 * The periods are plain text, not read from the settings that carry them out, so a change to real
 * retention must be repeated here by hand. For a Free organization that nobody uses, they add up
 * like this: emails go out on days 150 and 173, the files are deleted on day 180, and they can be
 * restored until day 187. After a paid plan ends, an organization still over the allowance gets
 * its emails on days 30 and 53, loses the files on day 60 and can restore them until day 67.
 */
function PrivacyPolicy() {
  // The analytics sentence appears only when googleAnalyticsId is set; the ID itself is never
  // printed. Its string opens with a space because JSX drops the line break before the expression,
  // and without that space the two sentences would run together. The list under "How we share
  // information" finishes the sentence above it, so its commas and the closing "and" must be kept
  // right when an item is added, moved or removed. The text promises a new date with each change,
  // and that date is the constant in the legal page module, which the terms show too.
  return (
    <LegalPage title="Privacy Policy">
      <p>
        Zumo is a service in which people and AI agents do creative work together. This policy covers the
        personal information that we handle when you use it, in our apps and on our website.
      </p>
      <LegalSection title="Information we collect">
        <ul>
          <li>
            <strong>Account information</strong>: your name, email address, profile image, the way you sign
            in, and the workspaces you belong to.
          </li>
          <li>
            <strong>Workspace content</strong>: what you and your organization submit, such as files, messages
            and instructions, and what agents make from it.
          </li>
          <li>
            <strong>Usage information</strong>: usage metrics, IP address, browser and device information,
            activity logs and diagnostics, which we use to run, secure and improve the service.
            {siteFlags.googleAnalyticsId &&
              " Our website uses Google Analytics, and asks for consent to its cookies in the EEA and the UK."}
          </li>
          <li>
            <strong>Communications</strong>: your support requests and feedback.
          </li>
        </ul>
      </LegalSection>
      <LegalSection title="How we use information">
        <p>
          We use personal information to provide, secure, support and improve the service, to bill for it, to
          write to you about it, and to meet our legal obligations. Where the law asks for a legal basis, we
          rely on our contract with you, on our legitimate interests, on your consent, or on a legal
          obligation.
        </p>
      </LegalSection>
      <LegalSection title="Authentication">
        <p>
          You sign in with a code that we send to your email address. Cookies keep you signed in on our
          website.
        </p>
        <p>
          Where sign-in with Google is offered and you choose it, Google gives us your account identifier,
          email address, name and profile image. We use them to create your account and to sign you in. This
          gives us no access to other content of your Google account.
        </p>
      </LegalSection>
      <LegalSection title="How we share information">
        <p>We share personal information only</p>
        <ul>
          <li>with service providers that process it for us,</li>
          <li>with the administrators and members of your workspaces, as their permissions allow,</li>
          <li>with services that you connect, as you direct,</li>
          <li>where the law requires it, or to protect rights and safety, and</li>
          <li>as part of a merger, sale or similar change of our business.</li>
        </ul>
        <p>We don’t sell personal information, and we don’t use it for targeted advertising.</p>
      </LegalSection>
      <LegalSection title="Business customer data">
        <p>
          When an organization uses Zumo, it controls the personal information in its workspace content, and
          we process it on its behalf. Please send requests about that information to the organization or to
          the workspace’s administrator.
        </p>
      </LegalSection>
      <LegalSection title="Retention, deletion, security, and international processing">
        <p>
          We hold personal information for as long as your account is in use, and longer only where the law
          requires it or to settle disputes. A file that is removed from a workspace stays in its version
          history for 7 days.
        </p>
        <p>
          When you delete your account, it is deleted within 24 hours. This removes your name, email address
          and sign-ins. If you used the $1 first week or the welcome credit, we keep a one-way coded form of
          your email address and sign-in IDs, so that these offers can’t be claimed again. A deleted
          organization or workspace is held for 7 days, in which our support can recover it, and is then
          deleted. Files that you delete, alone or with a space, are erased from storage within 30 days.
        </p>
        <p>
          If nobody uses a Free organization for 180 days, its files are deleted. The same happens to the
          files of an organization that is still over the Free allowance 60 days after its paid plan ended. We
          email its admins 30 and 7 days before, and the files can be restored for 7 days after.
        </p>
        <p>
          Backups and system logs may hold deleted information for up to 30 days. We protect information with
          technical and organizational safeguards, though no system is perfectly secure. We process it in the
          United States and other countries, with the safeguards that the law requires.
        </p>
      </LegalSection>
      <LegalSection title="Your rights">
        <p>
          Depending on where you live, you can ask to see, correct, delete or receive a copy of your personal
          information, and object to or restrict its use. We may have to check your identity first. If an
          organization manages your account, please ask its administrator.
        </p>
      </LegalSection>
      <LegalSection title="Children, changes, and contact">
        <p>Zumo is not directed to children under 13.</p>
        <p>When we change this policy, we post it here with a new date.</p>
        <p>
          Questions? Write to <MailLink />.
        </p>
      </LegalSection>
    </LegalPage>
  );
}
