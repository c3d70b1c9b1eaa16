/*
 * Defines the page about Zumo and its maker, whose name, link and other app come from `maker`.
 */
import { ArticleMain } from "~/pages/ui/article.tsx";
import { maker } from "../maker.ts";
import { MailLink, OutsideLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";

/**
 * Also opens the first paragraph, where the next sentence goes on with "It makes videos". Keep
 * Zumo as its subject, or that "It" loses its meaning.
 */
const teamPageDescription = "Zumo gives everyone on your team their own creative agent.";

export const teamPage: SitePage = {
  title: "About | Zumo",
  description: teamPageDescription,
  component: TeamPage,
};

function TeamPage() {
  // The explicit `{" "}` keeps a space before the link, since JSX drops whitespace that contains a
  // line break.
  return (
    <ArticleMain>
      <article>
        <header>
          <h1>About Zumo</h1>
        </header>
        <p>
          {teamPageDescription} It makes videos, images and music and builds 3D scenes from the files your
          team shares, on its own cloud computer or on your Mac. Work with it from the Mac app, iPhone and
          Android, through the API, or from other agents such as Claude and ChatGPT.
        </p>
        <p>
          Zumo is made by {maker.name}, which also makes{" "}
          <OutsideLink href={maker.href}>{maker.otherApp}</OutsideLink>.
        </p>
        <p>
          Questions? Email <MailLink />.
        </p>
      </article>
    </ArticleMain>
  );
}
