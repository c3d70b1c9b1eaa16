/*
 * Lays out the documentation around the router's Outlet, where the current article appears. The
 * pathname is looked up in the page list, and the result decides which neighbour cards and section
 * links are shown. The navigation is built from that same list, so a page added there turns up in
 * the menu and in the reading order at once. Only the navigation has state: whether its menu is
 * open on narrow screens.
 */
import { Link, Outlet, useLocation } from "@tanstack/react-router";
import { useState } from "react";
import { ArticleProse } from "~/pages/ui/article.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { iconSize, MenuIcon } from "~/pages/ui/icons.tsx";
import { MailAnchor } from "../pieces/links.tsx";
import { type DocsPage, docsPageAt, docsPageList, docsSectionAnchor } from "./docs-pages.ts";

/** The articles between their navigation and the list of their sections. */
export function DocsLayout() {
  // Selecting just the pathname spares a render when only the hash changes, as it does with
  // section links. On "/docs" there is no previous page and the next is "Sign in". An address that
  // isn't in the list gives an empty object, so the cards and section links are left out while the
  // Outlet still renders.
  const { current, previous, next } = docsPageAt(useLocation({ select: ({ pathname }) => pathname }));
  return (
    <div className="mx-auto grid w-full max-w-7xl grow content-start gap-x-12 px-5 pb-24 md:grid-cols-[208px_minmax(0,1fr)] md:px-8 md:pt-10 xl:grid-cols-[232px_minmax(0,1fr)_176px]">
      <DocsNavigation />
      <main id="main-content" className="w-full max-w-3xl min-w-0 max-md:pt-8">
        <ArticleProse>
          <Outlet />
        </ArticleProse>
        {current && (
          <nav
            aria-label="Documentation pages"
            className="mt-16 grid grid-cols-2 gap-4 border-t border-line pt-8"
          >
            {previous && <NeighbourCard label="Previous" page={previous} />}
            {next && <NeighbourCard label="Next" page={next} className="col-start-2 text-end" />}
          </nav>
        )}
      </main>
      {current && <SectionLinks sections={current.sections} />}
    </div>
  );
}

/**
 * The open state matters only below the md breakpoint, as the classes that hide the list are
 * limited to max-md. Following a link closes the menu, which would otherwise stay open over the
 * new article, since the layout remains mounted. The exact option is needed because "/docs" is a
 * prefix of the other paths and would count as active on all of them. The active link is styled
 * through the aria-current attribute that the router sets.
 */
function DocsNavigation() {
  const [isOpen, setOpen] = useState(false);
  return (
    <aside className="md:sticky md:top-28 md:max-h-[calc(100dvh-9rem)] md:self-start md:overflow-y-auto">
      <Button
        variant="secondary"
        size="lg"
        round={false}
        className="w-full justify-start md:hidden noscript:hidden"
        aria-expanded={isOpen}
        aria-controls="docs-navigation"
        onClick={() => setOpen(!isOpen)}
      >
        <MenuIcon size={iconSize.lg} aria-hidden />
        Documentation
      </Button>
      <div id="docs-navigation" className={cn("max-md:pt-4", !isOpen && "max-md:hidden noscript:block")}>
        <p className="mb-6 px-3 text-xl font-semibold max-md:hidden">Documentation</p>
        <div className="mb-2 px-3 font-mono text-xs tracking-widest text-fg-tertiary uppercase">
          Get started
        </div>
        <nav aria-label="Documentation" className="grid gap-0.5">
          {docsPageList.map(({ title, path }) => (
            <Link
              key={path}
              to={path}
              activeOptions={{ exact: true }}
              onClick={() => setOpen(false)}
              className={cn(
                "rounded-lg px-3 py-2 text-sm text-fg-secondary transition-colors over:text-fg pointer-coarse:py-3",
                "aria-[current=page]:bg-accent-tint aria-[current=page]:font-medium aria-[current=page]:text-accent-fg",
              )}
            >
              {title}
            </Link>
          ))}
        </nav>
        <MailAnchor className="mt-6 block px-3 py-2 text-sm text-fg-secondary transition-colors over:text-accent-fg">
          Get help
        </MailAnchor>
      </div>
    </aside>
  );
}

interface NeighbourCardProps {
  readonly label: string;
  readonly page: DocsPage;
  /**
   * Lets the next card keep to the second column when there is no previous card to fill the first.
   */
  readonly className?: string;
}

function NeighbourCard({ label, page, className }: NeighbourCardProps) {
  return (
    <Link
      to={page.path}
      className={cn(
        "grid gap-1 rounded-2xl p-4 shadow-ui-edge transition-colors over:bg-fill md:p-5",
        className,
      )}
    >
      <span className="text-sm text-fg-tertiary">{label}</span>
      <span className="text-base font-medium">{page.title}</span>
    </Link>
  );
}

/**
 * Builds each href with the function that DocsSection uses for its default id, so "Get in touch"
 * leads to "#get-in-touch". This works only for sections that keep the default id and whose title
 * equals the listed one. The title is also the key, so it may occur once per page.
 */
function SectionLinks({ sections }: { readonly sections: readonly string[] }) {
  return (
    <nav aria-label="On this page" className="sticky top-28 self-start max-xl:hidden">
      <h2 className="mb-3 text-sm font-medium">On this page</h2>
      <ul className="grid gap-2.5 text-sm text-fg-secondary">
        {sections.map((section) => (
          <li key={section}>
            <a href={`#${docsSectionAnchor(section)}`} className="transition-colors over:text-accent-fg">
              {section}
            </a>
          </li>
        ))}
      </ul>
    </nav>
  );
}
