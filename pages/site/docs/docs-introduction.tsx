/*
 * Renders the introduction to the documentation: cards that lead to the other articles, followed
 * by sections of text. The text is fixed except for one sentence with product links, which depends
 * on a site flag. The sections get their anchors from DocsSection.
 */
import { Link, type LinkProps } from "@tanstack/react-router";
import { siteFlags } from "../flags.ts";
import { MailLink, TextLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";
import { DocsArticle, DocsSection } from "./article.tsx";

/**
 * The title here is for the page as a whole, with its suffix. The heading in the article is passed
 * to DocsArticle separately.
 */
export const docsIntroductionPage: SitePage = {
  title: "Introduction | Zumo Docs",
  description: "Get started with Zumo and your organization.",
  component: DocsIntroduction,
};

/**
 * With siteFlags.products off, the paragraph about early access starts at "For early access", so
 * that sentence has to make sense alone. The explicit spaces around the links are needed because
 * JSX drops whitespace that contains a line break. The developer section sets its own id,
 * "agent-access", so its title can be reworded without breaking links to it.
 */
function DocsIntroduction() {
  return (
    <DocsArticle title="Introduction">
      <p>
        Zumo gives you a team of creative agents. You tell them what you need in a conversation. They work on
        your files with real software, and show you what they make.
      </p>
      <DocsSection title="Start here">
        <div className="grid gap-3">
          <StartCard
            title="Sign in"
            text="Use your invitation and an email code to get started."
            to="/docs/sign-in"
          />
          <StartCard
            title="Your organization"
            text="Create an organization or join your team’s."
            to="/docs/workspaces"
          />
          <StartCard
            title="Invite your team"
            text="Bring people in and manage their roles."
            to="/docs/invitations"
          />
        </div>
      </DocsSection>
      <DocsSection title="For agents and developers" id="agent-access">
        <p>
          Zumo is a creative computer. Its agents work with real software, project files that persist, and
          local or cloud computers. The app is in free beta.
        </p>
        <p>
          Zumo MCP, which connects the agents you already use, and the Zumo API, which lets your own
          application hand off creative production, are in development. Public instructions will follow on
          this page.
        </p>
        <p>
          {siteFlags.products && (
            <>
              <TextLink to="/mcp">Explore Zumo MCP</TextLink> or{" "}
              <TextLink to="/api">explore the Zumo API</TextLink>.{" "}
            </>
          )}
          For early access, contact <MailLink />.
        </p>
      </DocsSection>
      <DocsSection title="Get in touch">
        <p>
          Questions and ideas are welcome. Write to <MailLink />.
        </p>
      </DocsSection>
      <DocsSection title="More to come">
        <p>Guides for creative tools, projects and workflows will follow.</p>
      </DocsSection>
    </DocsArticle>
  );
}

interface StartCardProps {
  readonly title: string;
  readonly text: string;
  /**
   * Borrowed from the router's Link, so that a card's target is held to the same type as any other
   * link.
   */
  readonly to: LinkProps["to"];
}

/**
 * The whole card is the link, so the title and text together form its accessible name, and no
 * other link or button may be nested in it.
 */
function StartCard({ title, text, to }: StartCardProps) {
  return (
    <Link to={to} className="block rounded-2xl bg-fill p-5 transition-colors over:bg-fill-strong">
      <h3 className="text-xl font-medium">{title}</h3>
      <p>{text}</p>
    </Link>
  );
}
