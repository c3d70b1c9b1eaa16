/*
 * Builds the landing page for the cloud services and exports it as a page record with its title
 * and description. The service list is walked twice: first for a row of jump links, then for one
 * article per service, and each link finds its article through the service's visual key. A flag
 * for the products adds the part about the agent's API near the end. The page keeps no state, so
 * what it shows follows from the list and the flag.
 */
import { Link } from "@tanstack/react-router";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ExternalIcon, iconSize, NextIcon } from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { Lead, PageTitle } from "../pieces/headings.tsx";
import { ArrowLink, MailArrowLink } from "../pieces/links.tsx";
import { Copy, InversePanel, SiteSection, SplitSection } from "../pieces/sections.tsx";
import type { SitePage } from "../site-page.ts";
import { CloudServiceFigure } from "./cloud-service-diagram.tsx";
import { cloudServiceList } from "./cloud-services.ts";
import { TalkToUsButton } from "./talk-to-us-button.tsx";

/**
 * The component is named here before its declaration further down. That works because function
 * declarations are hoisted; as a const arrow function it would throw when the module loads, unless
 * it moved above this record.
 */
export const cloudIndexPage: SitePage = {
  title: "Zumo Cloud | Infrastructure for creative work",
  description:
    "A media model gateway, hosted workflows, semantic storage, cloud computers and artifacts for the products you build.",
  component: CloudIndexPage,
};

/**
 * A service's visual value does three jobs: it's the jump link's hash, the article's id and the
 * kind of figure. With "gateway", the link goes to #gateway, the article has that id, and the
 * gateway picture is drawn. The values must therefore differ from each other and from "services",
 * the id of the section around them. Names serve as React keys in both loops, so they must be
 * unique too.
 */
function CloudIndexPage() {
  // Articles alternate sides on medium screens and up: index 0 keeps its text first, and index 1
  // gives 1 % 2 === 1, so its text moves behind the figure. The order changes by CSS alone, so the
  // markup still puts the text first. In the two-column grid of jump links, an odd last link spans
  // both columns: with five services, the fifth fills its row. The products flag is read twice,
  // for the second heading and for the block it announces, and the two must change together.
  return (
    <>
      <header className="pt-12 pb-10 md:pt-20">
        <PageTitle text="Build with Zumo Cloud" />
        <Lead className="mt-5">Infrastructure for creative work</Lead>
        <div className="mt-8 flex flex-wrap items-center gap-x-6 gap-y-3">
          <Button size="lg" render={<a href="#services" />}>
            Explore services
            <NextIcon aria-hidden />
          </Button>
          <MailArrowLink subject="Zumo Cloud">Talk to us</MailArrowLink>
        </div>
      </header>
      <SplitSection
        title={["Generate and process media", "Deliver what your agents make"]}
        beside={
          <Copy>
            Zumo Cloud is the infrastructure that Zumo itself runs on: one gateway to every media model,
            storage that knows what’s in your files, and computers with creative tools. Finished work is
            delivered as an endpoint or an app.
          </Copy>
        }
      />
      <section id="services" aria-label="Zumo Cloud services" className="scroll-mt-8">
        <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-5">
          {cloudServiceList.map(({ name, visual }) => (
            <a
              key={name}
              href={`#${visual}`}
              className="flex min-h-20 items-center justify-between rounded-2xl bg-fill px-5 text-xl font-medium transition-colors over:bg-fill-strong sm:max-lg:last:odd:col-span-2"
            >
              {name}
              <NextIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
            </a>
          ))}
        </div>
        {cloudServiceList.map(({ name, to, title, description, visual }, index) => (
          <article
            key={name}
            id={visual}
            className="grid scroll-mt-8 items-center gap-x-16 gap-y-10 border-b border-line py-14 last:border-0 md:grid-cols-2 md:py-20"
          >
            <div className={cn("grid justify-items-start gap-4", index % 2 === 1 && "md:order-last")}>
              <h2 className="text-base font-medium text-accent-fg">{name}</h2>
              <p className="text-4xl font-semibold text-balance max-md:text-3xl">{title}</p>
              <Copy>{description}</Copy>
              <Button variant="secondary" size="lg" className="mt-2" render={<Link to={to} />}>
                Explore {name}
                <ExternalIcon aria-hidden />
              </Button>
            </div>
            <CloudServiceFigure kind={visual} />
          </article>
        ))}
      </section>
      <SplitSection
        title={
          siteFlags.products
            ? ["Your workflows in the cloud", "Zumo’s agent through the API"]
            : "Your workflows in the cloud"
        }
        beside={
          <div className="grid gap-8">
            <div className="grid gap-2">
              <h3 className="text-xl font-medium">Build your own creative product</h3>
              <Copy>
                Use the services alone or together. Generate through Gateway, keep files in Storage, process
                them on Computers, and deliver the result as a workflow or an app.
              </Copy>
            </div>
            {siteFlags.products && (
              <div className="grid justify-items-start gap-2 border-t border-line pt-8">
                <h3 className="text-xl font-medium">Use the Zumo agent in your application</h3>
                <Copy>
                  The Zumo API is an offering of its own, for teams that want Zumo’s agent. Give it a brief
                  and a project, and bring its progress and results into your interface.
                </Copy>
                <ArrowLink to="/api" leaves>
                  Explore Zumo API
                </ArrowLink>
              </div>
            )}
          </div>
        }
      />
      <InversePanel>
        <SiteSection title="What are you building?" className="justify-items-start gap-6">
          <Copy>Tell us about the models, the media or the work that you want to run.</Copy>
          <TalkToUsButton />
          <p className="mt-4 w-full border-t border-line pt-5 text-sm text-fg-tertiary">
            In development. Public access and pricing to be announced.
          </p>
        </SiteSection>
      </InversePanel>
    </>
  );
}
