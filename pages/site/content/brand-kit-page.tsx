/*
 * Builds the brand kit page from the lists in brand.ts: logos become cards, colors become
 * swatches, and in-app pages and social profiles become one grid of links. Files are named without
 * a path in that data and turned into URLs by siteAssetUrl at render time. The only state is the
 * message under the short description, which reports how the last attempt to copy it went.
 */
import { Link } from "@tanstack/react-router";
import { type ReactNode, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { DownloadIcon, ExternalIcon, iconSize } from "~/pages/ui/icons.tsx";
import { siteSocialLinks } from "../addresses.ts";
import { Lead, PageTitle, SectionTitle } from "../pieces/headings.tsx";
import { ArrowLink, MailLink } from "../pieces/links.tsx";
import { siteAssetUrl } from "../pieces/site-asset-url.ts";
import { SiteMain } from "../pieces/site-main.tsx";
import type { SitePage } from "../site-page.ts";
import { brandColors, brandDescription, brandLogos, officialPages, socialHandles } from "./brand.ts";

/**
 * Can refer to the component above its declaration because function declarations are hoisted. As a
 * const arrow function it would throw when the module loads.
 */
export const brandKitPage: SitePage = {
  title: "Brand kit | Zumo",
  description: "Official Zumo logos, colors, downloads, and product information.",
  component: BrandKitPage,
};

function BrandKitPage() {
  return (
    <SiteMain className="grid max-w-5xl gap-20">
      <header className="pt-12 md:pt-20">
        <p className="mb-4 text-xs font-medium tracking-widest text-accent-fg uppercase">Brand kit</p>
        <PageTitle text="Zumo brand assets" />
        <Lead className="mt-5">Logos, colors and a short description of Zumo for press and partners.</Lead>
        <div className="mt-10 flex flex-wrap items-center justify-between gap-x-8 gap-y-5 rounded-3xl bg-fill p-6 md:p-8">
          <div className="min-w-0">
            <h2 className="text-xl font-semibold">The complete brand kit</h2>
            <p className="mt-1 text-base text-fg-secondary">
              Red and white logos, app icon, and social avatars. SVG and PNG.
            </p>
          </div>
          <Button
            variant="inverse"
            size="lg"
            render={<a href={siteAssetUrl("zumo-brand-kit.zip")} download />}
          >
            <DownloadIcon aria-hidden />
            Download ZIP
          </Button>
        </div>
      </header>

      <section aria-label="Logo downloads" className="grid gap-x-5 gap-y-10 sm:grid-cols-2">
        {brandLogos.map((logo) => (
          <LogoCard key={logo.title} logo={logo} />
        ))}
      </section>

      <BrandSection title="Colors">
        <ul className="grid gap-5 sm:grid-cols-3">
          {brandColors.map(({ name, value }) => (
            <li key={name} className="overflow-hidden rounded-2xl border border-line">
              <span className="block h-32" style={{ backgroundColor: value }} />
              <span className="flex items-center justify-between border-t border-line-subtle px-4 py-3 text-sm">
                <span>{name}</span>
                <code className="font-mono text-fg-secondary">{value}</code>
              </span>
            </li>
          ))}
        </ul>
      </BrandSection>

      <BrandSection title="Using the logo">
        <div className="grid max-w-2xl gap-4 text-base/7 text-fg-secondary">
          <p>
            Leave clear space around the logo. Use the files as they are, keep their proportions, and place
            them where they have enough contrast.
          </p>
          <p>
            Keep the colors and letterforms intact. Please don’t stretch or rotate the logo, add effects to
            it, or place it over a busy image.
          </p>
        </div>
      </BrandSection>

      <BrandSection title="About Zumo">
        <ShortDescription />
        <ArrowLink to="/team">Learn about Zumo</ArrowLink>
      </BrandSection>

      <BrandSection title="Official links">
        <ul className="grid grid-cols-2 gap-3 sm:grid-cols-3">
          {officialPages.map(({ label, to }) => (
            <li key={to}>
              <Link to={to} className={officialLinkClass}>
                {label}
              </Link>
            </li>
          ))}
          {siteSocialLinks.map(({ label, href }) => (
            <li key={href}>
              <a href={href} target="_blank" rel="noopener noreferrer" className={officialLinkClass}>
                {label} / {socialHandles[label]}
                <ExternalIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
              </a>
            </li>
          ))}
        </ul>
        <p className="text-base text-fg-secondary">
          Need another format or have a brand question? <MailLink />
        </p>
      </BrandSection>
    </SiteMain>
  );
}

/**
 * Shared by the router links and the external anchors, so that both kinds look alike in the grid.
 * It is read only during rendering, when the module has been evaluated, and can therefore stand
 * below the component.
 */
const officialLinkClass =
  "flex min-h-14 items-center justify-between gap-2 rounded-2xl bg-fill px-4 py-3 text-sm font-medium transition-colors over:bg-fill-strong";

/**
 * The heading's id is derived from the title and names the section through aria-labelledby: "Using
 * the logo" becomes "using-the-logo". Two sections whose titles differ only in case would get the
 * same id, and only spaces are replaced, so other punctuation would stay in it.
 */
function BrandSection({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  const id = title.toLowerCase().replaceAll(" ", "-");
  return (
    <section aria-labelledby={id} className="grid gap-6">
      <SectionTitle id={id} text={title} className="text-3xl" />
      {children}
    </section>
  );
}

/**
 * The prop type is taken from brandLogos itself, so a field added to every logo there is known
 * here at once. The background classes go on the frame and the size classes on the image, which is
 * how the avatar preview gets its round shape from "rounded-full" in its size.
 */
function LogoCard({ logo }: { readonly logo: (typeof brandLogos)[number] }) {
  // The preview is a file name like those in the list of files, and both go through siteAssetUrl.
  // Several cards have a button that just says "SVG", so the aria-label puts the title first, as
  // in "Red wordmark: SVG".
  const { title, description, preview, background, size, files } = logo;
  return (
    <article>
      <div className={cn("grid aspect-16/10 place-items-center rounded-3xl shadow-ui-edge", background)}>
        <img src={siteAssetUrl(preview)} alt={`Zumo ${title.toLowerCase()}`} className={size} />
      </div>
      <h2 className="mt-5 text-xl font-semibold">{title}</h2>
      <p className="mt-1 text-base text-fg-secondary">{description}</p>
      <div className="mt-4 flex flex-wrap gap-2">
        {files.map(({ label, file }) => (
          <Button
            key={file}
            variant="secondary"
            size="lg"
            aria-label={`${title}: ${label}`}
            render={<a href={siteAssetUrl(file)} target="_blank" rel="noopener noreferrer" />}
          >
            {label}
          </Button>
        ))}
      </div>
    </article>
  );
}

/**
 * Shows and copies the same constant, so the clipboard gets exactly the text on the page.
 */
function ShortDescription() {
  // Empty until the first attempt. The output element is there from the start with a minimum
  // height, so a message neither shifts the layout nor arrives in a live region that was only just
  // added.
  const [status, setStatus] = useState("");
  // Handles its own failures, which is why the click handler can discard the promise with void.
  const copy = async () => {
    try {
      // Has to be inside the try, including the property access: browsers reject the write when
      // permission is denied, and leave navigator.clipboard undefined on insecure origins, which
      // throws. Both end in the catch.
      await navigator.clipboard.writeText(brandDescription);
      setStatus("Copied to clipboard.");
    } catch {
      // Points to the way that works without the clipboard API: the paragraph has select-text so
      // that it can be selected by hand.
      setStatus("Select the description below to copy it.");
    }
  };
  return (
    <div className="rounded-3xl bg-fill p-6 md:p-8">
      <div className="flex flex-wrap items-center justify-between gap-4">
        <h3 className="text-xl font-semibold">Short description</h3>
        <Button variant="secondary" size="lg" className="noscript:hidden" onClick={() => void copy()}>
          Copy description
        </Button>
      </div>
      <p className="mt-5 max-w-2xl text-base/7 text-fg-secondary select-text">{brandDescription}</p>
      <output className="mt-3 block min-h-5 text-sm text-fg-tertiary">{status}</output>
    </div>
  );
}
