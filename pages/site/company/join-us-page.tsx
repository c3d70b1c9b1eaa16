/*
 * Defines the page for people who want to work here: one sentence and a button to write a mail.
 */
import { Button } from "~/pages/ui/button.tsx";
import { jobsAddress } from "../maker.ts";
import { InfoPage } from "../pieces/info-page.tsx";
import { MailAnchor } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";

/**
 * The sentence and the button both take the address from `jobsAddress`, so what visitors read and
 * where their mail goes can't drift apart.
 */
const joinUsDescription = `Want to help build a creative computer for everyone? Write to us at ${jobsAddress}.`;

export const joinUsPage: SitePage = {
  title: "Join us | Zumo",
  description: joinUsDescription,
  component: JoinUsPage,
};

function JoinUsPage() {
  return (
    <InfoPage title="Join us" description={joinUsDescription}>
      <div className="flex justify-center">
        <Button size="lg" render={<MailAnchor to={jobsAddress} />}>
          Contact us
        </Button>
      </div>
    </InfoPage>
  );
}
