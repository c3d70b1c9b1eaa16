/*
 * Turns each service record of `cloudServices` into a page of the site, all with one layout.
 * `pageOf` wraps a record in a `SitePage`, and the component in it hands that same record to
 * `CloudServicePage`, which places its text in fixed sections. The records hold what differs
 * between the services, while headings such as "Where it fits in your business" and the closing
 * note stand here for all of them. `siteFlags.products` decides whether a page links to the other
 * services and to the list of all of them.
 */
import { Link } from "@tanstack/react-router";
import { DownIcon, ExternalIcon, iconSize } from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { Lead, PageTitle } from "../pieces/headings.tsx";
import { ArrowLink } from "../pieces/links.tsx";
import { Copy, InversePanel, Points, SiteSection, SplitSection, Steps } from "../pieces/sections.tsx";
import type { SitePage } from "../site-page.ts";
import { CloudServiceFigure } from "./cloud-service-diagram.tsx";
import { type CloudService, cloudServiceList, cloudServices } from "./cloud-services.ts";
import { TalkToUsButton } from "./talk-to-us-button.tsx";

/**
 * These run while the module loads, before the lines that define `pageOf`. That works because a
 * function declaration is hoisted; as a `const` arrow function it would throw here.
 */
export const artifactsPage = pageOf(cloudServices.artifacts);
export const computersPage = pageOf(cloudServices.computers);
export const gatewayPage = pageOf(cloudServices.gateway);
export const storagePage = pageOf(cloudServices.storage);
export const workflowsPage = pageOf(cloudServices.workflows);

/**
 * Title and description come from the record, so Gateway's page is titled "Gateway | Zumo Cloud".
 */
function pageOf(service: CloudService): SitePage {
  return {
    title: `${service.name} | Zumo Cloud`,
    description: service.description,
    // The arrow function keeps hold of `service`, so the component needs no props. It is made once
    // per page on load: a new function on each render would be a new component type to React,
    // which would then remount the whole page.
    component: () => <CloudServicePage service={service} />,
  };
}

function CloudServicePage({ service }: { readonly service: CloudService }) {
  // `to` tells the page which service it is. The list near the end leaves out the entry with the
  // same path, so Gateway's page links to Workflows, Storage, Computers and Artifacts.
  const { name, to, title, description, visual, story, capabilities, workflow } = service;
  // Both mail buttons share this subject, for example "Zumo Cloud — Storage", so a message names
  // its service whichever button was pressed.
  const subject = `Zumo Cloud — ${name}`;
  return (
    <>
      <header className="grid items-stretch gap-x-16 gap-y-10 py-12 md:grid-cols-2 md:py-16">
        <div className="grid content-center justify-items-start gap-6">
          <PageTitle text={title} />
          <Lead>{description}</Lead>
          <TalkToUsButton service={subject} />
        </div>
        <CloudServiceFigure kind={visual} />
      </header>
      <SplitSection title={story.title} beside={<Steps items={capabilities} unordered />}>
        <Copy>{story.copy}</Copy>
      </SplitSection>
      <InversePanel>
        <SplitSection title={workflow.title} beside={<Steps items={workflow.steps} />}>
          <Copy>{workflow.intro}</Copy>
          <div className="mt-2 grid w-full gap-1.5 border-t border-line pt-6 text-xl">
            <p className="text-xs tracking-widest text-fg-tertiary">START WITH</p>
            <p>{workflow.input}</p>
            <DownIcon size={iconSize.lg} aria-hidden className="my-3 text-accent-fg" />
            <p className="text-xs tracking-widest text-fg-tertiary">COME AWAY WITH</p>
            <p>{workflow.output}</p>
          </div>
        </SplitSection>
      </InversePanel>
      <SiteSection title="Where it fits in your business">
        <Points items={service.audiences} />
      </SiteSection>
      <SiteSection title="A few useful details">
        <Points items={service.questions} />
      </SiteSection>
      {siteFlags.products && (
        <SplitSection
          title="Build on the rest of the stack"
          beside={
            <ul className="border-t border-line">
              {cloudServiceList
                .filter((other) => other.to !== to)
                .map((other) => (
                  <li key={other.to}>
                    <Link
                      to={other.to}
                      className="flex items-center justify-between gap-4 border-b border-line py-4 transition-colors over:text-accent-fg"
                    >
                      <span>
                        <span className="block text-xl font-medium">{other.name}</span>
                        <span className="text-sm text-fg-secondary">{other.short}</span>
                      </span>
                      <ExternalIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
                    </Link>
                  </li>
                ))}
            </ul>
          }
        >
          <Copy>{service.connection}</Copy>
        </SplitSection>
      )}
      <SiteSection title={service.cta} className="justify-items-start border-t-2 border-accent">
        <TalkToUsButton service={subject} />
        <div className="flex w-full flex-wrap items-end justify-between gap-4">
          <p className="text-sm text-fg-tertiary">
            Zumo Cloud is in development. Let’s talk about your workload.
            <br />
            Public access and pricing to be announced.
          </p>
          {siteFlags.products && <ArrowLink to="/cloud">All Cloud services</ArrowLink>}
        </div>
      </SiteSection>
    </>
  );
}
