/*
 * Holds the terms of service as a page object whose component lays the text out through LegalPage
 * and LegalSection. It reads no flags, so the wording is the same in every build. Only the date
 * comes from outside, from the shared legal layout.
 */
import { MailLink, TextLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";
import { LegalPage, LegalSection } from "./legal-page.tsx";

/**
 * The object can name TermsOfService before its declaration because function declarations are
 * hoisted. The title is for the document head; the heading that readers see is the shorter one
 * given to LegalPage, and neither is derived from the other.
 */
export const termsOfServicePage: SitePage = {
  title: "Terms of Service | Zumo",
  description: "Zumo terms of service.",
  component: TermsOfService,
};

/**
 * Some statements here depend on others in the code and must be kept in step by hand. The section
 * on privacy links to "/privacy", so that route has to go on leading to the policy. The text on
 * credit packs names both the App Store and the web as places to buy, and the section on the
 * service lists what plans provide. None of this is computed, so a change to what is sold doesn't
 * show up here by itself.
 */
function TermsOfService() {
  // The items under "Acceptable use" finish the sentence "You may not use Zumo for", so a new one
  // has to read on from it, and the last one ends with a full stop where the others have
  // semicolons. The liability limit looks back from the claim: a customer who paid $30 in each of
  // the 12 months before it could claim $360 at most, whatever was paid earlier. When the wording
  // changes, the date in the shared layout has to be changed too, which also redates the privacy
  // policy.
  return (
    <LegalPage title="Terms of Service">
      <p>
        These terms govern your use of Zumo. If you use Zumo for an organization, you accept them on its
        behalf and confirm that you may do so. The service is meant for business use.
      </p>
      <LegalSection title="Accounts and workspaces">
        <p>
          You are responsible for your account, for the people you let use it, and for what happens in your
          workspaces. Administrators can manage members, content, settings and billing. Tell us promptly if
          you suspect that somebody has used your account without permission.
        </p>
      </LegalSection>
      <LegalSection title="The service">
        <p>
          Zumo provides AI agents, computers, storage and tools for creative work. Your plan and your orders
          determine the features, usage limits, support and commitments that apply to you.
        </p>
      </LegalSection>
      <LegalSection title="Your content">
        <p>
          You keep all rights in what you submit and, as far as the law allows, in what the service makes for
          you. You give us a limited license to host, process and show that content in order to provide the
          service.
        </p>
        <p>
          You are responsible for your content, for having the rights it needs, and for checking results
          before you rely on them.
        </p>
      </LegalSection>
      <LegalSection title="Acceptable use">
        <p>You may not use Zumo for</p>
        <ul>
          <li>anything unlawful, or that infringes the rights of others;</li>
          <li>content that involves exploitation, trafficking, threats or serious harm;</li>
          <li>phishing, fraud, spam, malware, botnets, stealing credentials, or attacks;</li>
          <li>accessing or probing systems without permission;</li>
          <li>disrupting systems, or getting around security, rate limits or quotas;</li>
          <li>misrepresenting who you are or what you are allowed to do.</li>
        </ul>
        <p>We may investigate violations, remove content, and limit or end access.</p>
      </LegalSection>
      <LegalSection title="Third-party services and fees">
        <p>Services of others that you use with Zumo have terms of their own.</p>
        <p>
          You pay the fees and taxes of your orders. Fees are not refundable unless an order says so or the
          law requires it. Credit that you buy in packs, in the App Store or on the web, ends when its
          organization is deleted, and is not refunded.
        </p>
      </LegalSection>
      <LegalSection title="Zumo property and privacy">
        <p>
          All rights in the service stay with its owner and licensors. How we handle personal information is
          described in the <TextLink to="/privacy">Privacy Policy</TextLink>.
        </p>
      </LegalSection>
      <LegalSection title="Suspension and termination">
        <p>
          You can stop using Zumo at any time. We may suspend or end your access if you break these terms,
          don’t pay, or put the service or others at risk. Where practicable, we tell you first. Terms that by
          their nature should last, such as those on ownership, fees and liability, go on after your access
          ends.
        </p>
      </LegalSection>
      <LegalSection title="Disclaimers and liability">
        <p>
          The service is provided as is. As far as the law allows, we give no implied warranties, such as
          those of merchantability, fitness for a particular purpose and non-infringement.
        </p>
        <p>
          As far as the law allows, neither side is liable for indirect, special or consequential damages, and
          our total liability is limited to the fees paid or payable for the service in the 12 months before
          the claim.
        </p>
      </LegalSection>
      <LegalSection title="General">
        <p>
          These terms and your orders are the entire agreement between us. If a part of them can’t be
          enforced, the rest stays in force. We may update them for the future, and give notice when we do.
        </p>
        <p>
          Questions? Write to <MailLink />.
        </p>
      </LegalSection>
    </LegalPage>
  );
}
