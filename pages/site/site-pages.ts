/*
 * Keeps the table of the site's public pages, with the text for each page's head apart from the
 * code that draws it. A path goes through pageAt to its entry, from which siteHeadOf builds the
 * head and loadSitePage fetches the component. The entries hold functions that import their page
 * when called, so reading a title doesn't load a page. Blog posts aren't in the table: they are
 * found by slug and get their head from blogHead. Layouts, the not-found page and the post page
 * are loaded through siteParts.
 */
import type { ComponentType } from "react";
import { apiProductDescription } from "./api/api-product.ts";
import { siteOrigin } from "./addresses.ts";
import { siteAudiences } from "./site-audiences.ts";
import { cloudServiceEntries } from "./cloud/cloud-service-entries.ts";
import { downloadPageDescription, joinUsDescription, teamPageDescription } from "./company/descriptions.ts";
import { type BlogPost, blogPosts } from "./content/blog-posts.ts";
import { siteHead, type SiteHead } from "./head.ts";
import { pricingQuestions } from "./pricing/pricing-questions.ts";

/**
 * The text is at hand as soon as this module is, while the component sits behind load. Putting a
 * component here directly would need a static import, and would pull that page's code in with the
 * table.
 */
interface SitePage {
  readonly title: string;
  readonly description: string;
  readonly jsonLd?: Readonly<Record<string, unknown>>;
  readonly load: () => Promise<ComponentType>;
}

/** What the site has besides pages with an address of their own. */
export const siteParts = {
  // Each of these runs its import when called, not when siteParts is created. Calling one again
  // doesn't run the module a second time, since the module system keeps what it has loaded.
  layout: async (): Promise<ComponentType> => (await import("./frame/marketing-layout.tsx")).MarketingLayout,
  notFound: async (): Promise<ComponentType> =>
    (await import("./frame/site-not-found-page.tsx")).SiteNotFoundPage,
  cloudLayout: async (): Promise<ComponentType> => (await import("./cloud/cloud-layout.tsx")).CloudLayout,
  docsLayout: async (): Promise<ComponentType> => (await import("./docs/docs-layout.tsx")).DocsLayout,
  blogPost: async (): Promise<ComponentType> => (await import("./content/blog-post-page.tsx")).BlogPostPage,
} as const;

/** What a public page says of itself, and where it is found. It loads with the first of them. */
export function siteHeadOf(path: string): SiteHead {
  // Throws for a path that isn't in the table, and that includes the address of a blog post. Use
  // blogPostAt and blogHead for those.
  const { title, description, jsonLd } = pageAt(path);
  return siteHead(path, title, description, jsonLd);
}

export function blogPostAt(slug: string): BlogPost | undefined {
  // The slug must match exactly, including its case. An unknown slug gives undefined, which
  // blogHead accepts, so the result can be passed straight on. If two posts had the same slug, the
  // first in blogPosts would win.
  return blogPosts.find((post) => post.slug === slug);
}

/** The head of a post's page, or of the page that says there is none. */
export function blogHead(post: BlogPost | undefined): SiteHead {
  // A missing post has no address or summary to describe, so its head is a title and nothing else,
  // and siteHead isn't called.
  if (!post) return { meta: [{ title: "Post not found | Zumo" }] };
  // A post with the slug "hello" gets the path /blog/hello. Its title and summary are used twice,
  // for the page's own head and for the BlogPosting data, so the two can't disagree.
  return siteHead(`/blog/${post.slug}`, `${post.title} | Zumo`, post.summary, {
    "@type": "BlogPosting",
    headline: post.title,
    description: post.summary,
    datePublished: post.date,
    author: { "@type": "Person", name: post.author },
    publisher: { "@type": "Organization", name: "Zumo", url: siteOrigin },
  });
}

export function loadSitePage(path: string): Promise<ComponentType> {
  // This function isn't async, so an unknown path throws right here and doesn't come back as a
  // rejected promise. A failed import does reject. A caller that handles both needs the call
  // itself inside its try block, not just a catch on the promise.
  return pageAt(path).load();
}

function pageAt(path: string): SitePage {
  // The match is exact: "/pricing" is found, "/pricing/" isn't. Callers have to take off a
  // trailing slash, query or fragment first.
  const page = sitePages[path];
  if (!page) throw new Error(`The site has no page at ${path}.`);
  return page;
}

/**
 * The functions above read this constant when they are called, so none of them may be called while
 * this module is still being evaluated. Adding a page takes an entry here with a path that starts
 * with a slash and doesn't end with one.
 */
const sitePages: Readonly<Record<string, SitePage>> = {
  "/pricing": {
    title: "Pricing | Zumo",
    description: "Start free, or try Starter for $1. Plans for teams of every size.",
    jsonLd: {
      "@type": "FAQPage",
      mainEntity: pricingQuestions.map(({ question, answer }) => ({
        "@type": "Question",
        name: question,
        acceptedAnswer: { "@type": "Answer", text: answer },
      })),
    },
    // The FAQ data above is mapped from pricingQuestions, so the seven questions there become
    // seven Question entries, in the same order.
    load: async () => (await import("./pricing/pricing-page.tsx")).PricingPage,
  },
  "/enterprise": {
    title: "Enterprise | Zumo",
    description: "Bring Zumo to your creative team.",
    load: async () => (await import("./enterprise/enterprise-page.tsx")).EnterprisePage,
  },
  "/download": {
    title: "Download Zumo for Mac | Zumo",
    description: downloadPageDescription,
    load: async () => (await import("./company/download-page.tsx")).DownloadPage,
  },
  "/join-us": {
    title: "Join us | Zumo",
    description: joinUsDescription,
    load: async () => (await import("./company/join-us-page.tsx")).JoinUsPage,
  },
  "/team": {
    title: "About | Zumo",
    description: teamPageDescription,
    load: async () => (await import("./company/team-page.tsx")).TeamPage,
  },
  "/blog": {
    title: "Blog | Zumo",
    description: "Ideas, stories, and notes from the team at Zumo.",
    load: async () => (await import("./content/blog-index-page.tsx")).BlogIndexPage,
  },
  "/changelog": {
    title: "Changelog | Zumo",
    description: "The latest updates and improvements to Zumo.",
    load: async () => (await import("./content/changelog-page.tsx")).ChangelogPage,
  },
  "/brand-kit": {
    title: "Brand kit | Zumo",
    description: "Official Zumo logos, colors, downloads, and product information.",
    load: async () => (await import("./content/brand-kit-page.tsx")).BrandKitPage,
  },
  "/privacy": {
    title: "Privacy Policy | Zumo",
    description: "Zumo privacy policy.",
    load: async () => (await import("./legal/privacy-policy.tsx")).PrivacyPolicy,
  },
  "/terms": {
    title: "Terms of Service | Zumo",
    description: "Zumo terms of service.",
    load: async () => (await import("./legal/terms-of-service.tsx")).TermsOfService,
  },
  "/docs": {
    title: "Introduction | Zumo Docs",
    description: "Get started with Zumo and your organization.",
    load: async () => (await import("./docs/docs-introduction.tsx")).DocsIntroduction,
  },
  "/docs/sign-in": {
    title: "Sign in | Zumo Docs",
    description: "Sign in to Zumo with the email address that was invited.",
    load: async () => (await import("./docs/docs-sign-in.tsx")).DocsSignIn,
  },
  "/docs/workspaces": {
    title: "Your organization | Zumo Docs",
    description: "How organizations and Spaces work in Zumo.",
    load: async () => (await import("./docs/docs-workspaces.tsx")).DocsWorkspaces,
  },
  "/docs/invitations": {
    title: "Invite your team | Zumo Docs",
    description: "Invite people to your organization and manage its members.",
    load: async () => (await import("./docs/docs-invitations.tsx")).DocsInvitations,
  },
  "/zumo": {
    title: "Zumo | Your creative computer",
    description:
      "Zumo brings agents, creative software, persistent project files, and real computers together. Talk through an idea and take it into production.",
    load: async () => (await import("./product/product-page.tsx")).ProductPage,
  },
  "/mcp": {
    title: "Zumo MCP | A creative computer for your agent",
    description:
      "Bring Zumo’s creative tools, project files, and cloud execution to the agents you already work with. Zumo MCP is in development.",
    load: async () => (await import("./product/mcp-page.tsx")).McpPage,
  },
  "/api": {
    title: "Zumo API | The creative agent behind your product",
    description: apiProductDescription,
    load: async () => (await import("./api/api-product-page.tsx")).ApiProductPage,
  },
  "/research": {
    title: "Research | Zumo",
    description: "Technical articles, models, evaluations, and data from Zumo’s work on agents.",
    load: async () => (await import("./research/research-page.tsx")).ResearchPage,
  },
  "/cloud": {
    title: "Zumo Cloud | Infrastructure for creative work",
    description:
      "A media model gateway, hosted workflows, semantic storage, cloud computers and artifacts for the products you build.",
    load: async () => (await import("./cloud/cloud-index-page.tsx")).CloudIndexPage,
  },
  "/cloud/gateway": {
    title: "Gateway | Zumo Cloud",
    description: cloudServiceEntries.gateway.description,
    // The five service pages come from one module. The first visit to one of them loads the code
    // of all five, and the others then resolve from what is already there.
    load: async () => (await import("./cloud/cloud-service-page.tsx")).GatewayPage,
  },
  "/cloud/workflows": {
    title: "Workflows | Zumo Cloud",
    description: cloudServiceEntries.workflows.description,
    load: async () => (await import("./cloud/cloud-service-page.tsx")).WorkflowsPage,
  },
  "/cloud/storage": {
    title: "Storage | Zumo Cloud",
    description: cloudServiceEntries.storage.description,
    load: async () => (await import("./cloud/cloud-service-page.tsx")).StoragePage,
  },
  "/cloud/computers": {
    title: "Computers | Zumo Cloud",
    description: cloudServiceEntries.computers.description,
    load: async () => (await import("./cloud/cloud-service-page.tsx")).ComputersPage,
  },
  "/cloud/artifacts": {
    title: "Artifacts | Zumo Cloud",
    description: cloudServiceEntries.artifacts.description,
    load: async () => (await import("./cloud/cloud-service-page.tsx")).ArtifactsPage,
  },
  "/for/agencies": {
    title: "Zumo for Agencies | Win the pitch, make the work",
    description: siteAudiences.agencies.description,
    // Agencies, brands, creators and studios share one module, while marketers have their own. The
    // description comes from siteAudiences, but the title is written here, so a new tagline there
    // doesn't change it.
    load: async () => (await import("./audiences/audience-landing-page.tsx")).AgenciesPage,
  },
  "/for/brands": {
    title: "Zumo for Brands | Build your content factory",
    description: siteAudiences.brands.description,
    load: async () => (await import("./audiences/audience-landing-page.tsx")).BrandsPage,
  },
  "/for/creators": {
    title: "Zumo for Creators | Meet your new production team",
    description: siteAudiences.creators.description,
    load: async () => (await import("./audiences/audience-landing-page.tsx")).CreatorsPage,
  },
  "/for/developers": {
    title: "Zumo for Developers | Creative Agent API",
    description: siteAudiences.developers.description,
    // Comes from the same module as the "/api" page, not from the one for the other audiences.
    load: async () => (await import("./api/api-product-page.tsx")).DevelopersPage,
  },
  "/for/marketers": {
    title: "Build your Frontier Marketing Org | Zumo",
    description: siteAudiences.marketers.description,
    load: async () => (await import("./audiences/marketers-page.tsx")).MarketersPage,
  },
  "/for/studios": {
    title: "Zumo for Studios | Build your world",
    description: siteAudiences.studios.description,
    load: async () => (await import("./audiences/audience-landing-page.tsx")).StudiosPage,
  },
};
