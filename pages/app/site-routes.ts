import { createRoute, notFound } from "@tanstack/react-router";
import { siteAudiences } from "~/pages/site/audiences.ts";
import { blogPosts } from "~/pages/site/blog-posts.ts";
import { siteFlags } from "~/pages/site/flags.ts";
import { siteHead, type SiteHead } from "~/pages/site/head.ts";
import {
  apiProductEntry,
  cloudServiceEntries,
  downloadPageDescription,
  joinUsDescription,
  pricingQuestions,
  siteOrigin,
  teamPageDescription,
} from "~/pages/site/page-data.ts";
import { page } from "./pages.ts";
import { RootRoute } from "./root-route.ts";

export const MarketingRoute = createRoute({
  getParentRoute: () => RootRoute,
  id: "_marketing",
  component: page("MarketingLayout"),
});

const site = () => MarketingRoute;

type Flag = "products" | "madeForYou" | "research";

/** A part of the site that this build doesn't have answers like an address that doesn't exist. */
const onlyWith = (flag: Flag) => () => {
  if (!siteFlags[flag]) throw notFound();
};

const head =
  (path: string, title: string, description: string, jsonLd?: Readonly<Record<string, unknown>>) =>
  (): SiteHead =>
    siteHead(path, title, description, jsonLd);

export const MarketingApiRoute = createRoute({
  getParentRoute: site,
  path: "/api",
  beforeLoad: onlyWith("products"),
  head: head("/api", "Zumo API | The creative agent behind your product", apiProductEntry.description),
  component: page("ApiProductPage"),
});

export const MarketingBrandKitRoute = createRoute({
  getParentRoute: site,
  path: "/brand-kit",
  head: head("/brand-kit", "Brand kit | Zumo", "Zumo’s logo, colours and pictures, and how to use them."),
  component: page("BrandKitPage"),
});

export const MarketingChangelogRoute = createRoute({
  getParentRoute: site,
  path: "/changelog",
  head: head("/changelog", "Changelog | Zumo", "What is new in Zumo."),
  component: page("ChangelogPage"),
});

export const MarketingCloudRoute = createRoute({
  getParentRoute: site,
  path: "/cloud",
  beforeLoad: onlyWith("products"),
});

const cloud = () => MarketingCloudRoute;
const cloudHead = ({
  name,
  to,
  description,
}: (typeof cloudServiceEntries)[keyof typeof cloudServiceEntries]) =>
  head(to, `${name} | Zumo Cloud`, description);

export const MarketingCloudIndexRoute = createRoute({
  getParentRoute: cloud,
  path: "/",
  head: head(
    "/cloud",
    "Zumo Cloud | Infrastructure for creative work",
    "The storage, computers and models that creative agents work with.",
  ),
  component: page("CloudPage"),
});

export const MarketingCloudArtifactsRoute = createRoute({
  getParentRoute: cloud,
  path: "/artifacts",
  head: cloudHead(cloudServiceEntries.artifacts),
  component: page("CloudArtifactsPage"),
});

export const MarketingCloudComputersRoute = createRoute({
  getParentRoute: cloud,
  path: "/computers",
  head: cloudHead(cloudServiceEntries.computers),
  component: page("CloudComputersPage"),
});

export const MarketingCloudGatewayRoute = createRoute({
  getParentRoute: cloud,
  path: "/gateway",
  head: cloudHead(cloudServiceEntries.gateway),
  component: page("CloudGatewayPage"),
});

export const MarketingCloudStorageRoute = createRoute({
  getParentRoute: cloud,
  path: "/storage",
  head: cloudHead(cloudServiceEntries.storage),
  component: page("CloudStoragePage"),
});

export const MarketingCloudWorkflowsRoute = createRoute({
  getParentRoute: cloud,
  path: "/workflows",
  head: cloudHead(cloudServiceEntries.workflows),
  component: page("CloudWorkflowsPage"),
});

export const MarketingDocsRoute = createRoute({
  getParentRoute: site,
  path: "/docs",
  component: page("DocsLayout"),
});

const docs = () => MarketingDocsRoute;

export const MarketingDocsIndexRoute = createRoute({
  getParentRoute: docs,
  path: "/",
  head: head("/docs", "Introduction | Zumo Docs", "What Zumo is and how to begin."),
  component: page("DocsIntroductionPage"),
});

export const MarketingDocsInvitationsRoute = createRoute({
  getParentRoute: docs,
  path: "/invitations",
  head: head("/docs/invitations", "Invite your team | Zumo Docs", "How people join your organization."),
  component: page("DocsInvitationsPage"),
});

export const MarketingDocsSignInRoute = createRoute({
  getParentRoute: docs,
  path: "/sign-in",
  head: head("/docs/sign-in", "Sign in | Zumo Docs", "The ways to sign in to Zumo."),
  component: page("DocsSignInPage"),
});

export const MarketingDocsWorkspacesRoute = createRoute({
  getParentRoute: docs,
  path: "/workspaces",
  head: head("/docs/workspaces", "Your organization | Zumo Docs", "How an organization shares its work."),
  component: page("DocsWorkspacesPage"),
});

export const MarketingDownloadRoute = createRoute({
  getParentRoute: site,
  path: "/download",
  head: head("/download", "Download Zumo for Mac | Zumo", downloadPageDescription),
  component: page("DownloadPage"),
});

export const MarketingEnterpriseRoute = createRoute({
  getParentRoute: site,
  path: "/enterprise",
  head: head("/enterprise", "Enterprise | Zumo", "Zumo for organizations with many teams."),
  component: page("EnterprisePage"),
});

export const MarketingJoinUsRoute = createRoute({
  getParentRoute: site,
  path: "/join-us",
  head: head("/join-us", "Join us | Zumo", joinUsDescription),
  component: page("JoinUsPage"),
});

export const MarketingMcpRoute = createRoute({
  getParentRoute: site,
  path: "/mcp",
  beforeLoad: onlyWith("products"),
  head: head(
    "/mcp",
    "Zumo MCP | A creative computer for your agent",
    "Give the agent you already use creative tools and a computer to run them on.",
  ),
  component: page("McpPage"),
});

export const MarketingZumoRoute = createRoute({
  getParentRoute: site,
  path: "/zumo",
  beforeLoad: onlyWith("products"),
  head: head(
    "/zumo",
    "Zumo | Your creative computer",
    "A team of creative agents with a computer of their own.",
  ),
  component: page("ProductPage"),
});

export const MarketingPricingRoute = createRoute({
  getParentRoute: site,
  path: "/pricing",
  head: head("/pricing", "Pricing | Zumo", "Plans for people and organizations that create with Zumo.", {
    "@type": "FAQPage",
    mainEntity: pricingQuestions.map(({ question, answer }) => ({
      "@type": "Question",
      name: question,
      acceptedAnswer: { "@type": "Answer", text: answer },
    })),
  }),
  component: page("PricingPage"),
});

export const MarketingPrivacyRoute = createRoute({
  getParentRoute: site,
  path: "/privacy",
  head: head("/privacy", "Privacy Policy | Zumo", "What Zumo keeps, why, and for how long."),
  component: page("PrivacyPage"),
});

export const MarketingResearchRoute = createRoute({
  getParentRoute: site,
  path: "/research",
  beforeLoad: onlyWith("research"),
  head: head("/research", "Research | Zumo", "Advancing the creative computer."),
  component: page("ResearchPage"),
});

export const MarketingTeamRoute = createRoute({
  getParentRoute: site,
  path: "/team",
  head: head("/team", "About | Zumo", teamPageDescription),
  component: page("TeamPage"),
});

export const MarketingTermsRoute = createRoute({
  getParentRoute: site,
  path: "/terms",
  head: head("/terms", "Terms of Service | Zumo", "The terms under which you use Zumo."),
  component: page("TermsPage"),
});

export const MarketingBlogIndexRoute = createRoute({
  getParentRoute: site,
  path: "/blog/",
  head: head("/blog", "Blog | Zumo", "News and notes from the people who make Zumo."),
  component: page("BlogPage"),
});

export const MarketingBlogSlugRoute = createRoute({
  getParentRoute: site,
  path: "/blog/$slug",
  loader: ({ params }) => {
    const post = blogPosts.find(({ slug }) => slug === params.slug);
    if (!post) throw notFound();
    return post;
  },
  head: ({ loaderData: post }) =>
    post
      ? siteHead(`/blog/${post.slug}`, `${post.title} | Zumo`, post.summary, {
          "@type": "BlogPosting",
          headline: post.title,
          description: post.summary,
          datePublished: post.date,
          author: { "@type": "Person", name: post.author },
          publisher: { "@type": "Organization", name: "Zumo", url: siteOrigin },
        })
      : { meta: [{ title: "Post not found | Zumo" }] },
  component: page("BlogPostPage"),
});

const forAudience = (audience: keyof typeof siteAudiences, title: string) =>
  ({
    beforeLoad: onlyWith("madeForYou"),
    head: head(siteAudiences[audience].to, title, siteAudiences[audience].description),
  }) as const;

export const MarketingForAgenciesRoute = createRoute({
  getParentRoute: site,
  path: "/for/agencies",
  ...forAudience("agencies", "Zumo for Agencies | Win the pitch, make the work"),
  component: page("AgenciesPage"),
});

export const MarketingForBrandsRoute = createRoute({
  getParentRoute: site,
  path: "/for/brands",
  ...forAudience("brands", "Zumo for Brands | Build your content factory"),
  component: page("BrandsPage"),
});

export const MarketingForCreatorsRoute = createRoute({
  getParentRoute: site,
  path: "/for/creators",
  ...forAudience("creators", "Zumo for Creators | Meet your new production team"),
  component: page("CreatorsPage"),
});

export const MarketingForDevelopersRoute = createRoute({
  getParentRoute: site,
  path: "/for/developers",
  ...forAudience("developers", "Zumo for Developers | Creative Agent API"),
  component: page("DevelopersPage"),
});

export const MarketingForMarketersRoute = createRoute({
  getParentRoute: site,
  path: "/for/marketers",
  ...forAudience("marketers", "Build your Frontier Marketing Org | Zumo"),
  component: page("MarketersPage"),
});

export const MarketingForStudiosRoute = createRoute({
  getParentRoute: site,
  path: "/for/studios",
  ...forAudience("studios", "Zumo for Studios | Build your world"),
  component: page("StudiosPage"),
});
