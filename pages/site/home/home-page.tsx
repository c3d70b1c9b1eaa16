/*
 * Pairs the head data of "/" with the component that draws it. The visible heading and lead come
 * from the same homeHeadline as the title and description. The downloads flag decides whether the
 * invitation section follows.
 */
import { siteFlags } from "../flags.ts";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { Lead, PageTitle } from "../pieces/headings.tsx";
import { MailButton } from "../pieces/links.tsx";
import { SiteSection } from "../pieces/sections.tsx";
import { SiteMain } from "../pieces/site-main.tsx";
import type { SitePage } from "../site-page.ts";
import { homeHead, homeHeadline } from "./home-head.ts";

/** What visitors find at “/”, where the app has the chat. */
export const homePage: SitePage = { ...homeHead, component: HomePage };

/**
 * The same flag steers DownloadAppButton: when it is off, the button links to the section below;
 * when it is on, the button leads to the app and the section is left out.
 */
function HomePage() {
  return (
    <SiteMain>
      <div className="grid justify-items-center gap-7 py-24 text-center md:py-36">
        <PageTitle text={homeHeadline.headline} className="max-w-4xl" />
        <Lead className="text-balance">{homeHeadline.subtitle}</Lead>
        <DownloadAppButton />
      </div>
      {!siteFlags.downloads && <RequestInvite />}
    </SiteMain>
  );
}

/**
 * The id must stay equal to the hash in DownloadAppButton, or its link finds no target.
 */
function RequestInvite() {
  return (
    <SiteSection
      id="request-invite"
      title="Zumo is currently invitation-only."
      className="justify-items-center text-center"
    >
      <Lead>Ask an organization admin for an invitation.</Lead>
      <MailButton subject="Zumo invitation">Write to us</MailButton>
    </SiteSection>
  );
}
