/*
 * Shows the 404 page inside the usual frame and header, with ways back to the home page and to a
 * mail contact. While it is mounted, an effect sets the document title by the kind of path, then
 * puts the earlier title back.
 */
import { Link, useLocation } from "@tanstack/react-router";
import { useEffect } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { maker } from "../maker.ts";
import { MailLink, OutsideLink } from "../pieces/links.tsx";
import { SiteFrame } from "./site-frame.tsx";
import { SiteHeader } from "./site-header.tsx";

/**
 * Each entry is both the React key and the position of one corner square, so entries must differ.
 * The class names are written whole because Tailwind finds them by scanning the source text.
 */
const corners = ["-start-1 -top-1", "-end-1 -top-1", "-start-1 -bottom-1", "-end-1 -bottom-1"];

/**
 * The title for paths outside "/blog/".
 */
export const notFoundTitle = "Page not found | Zumo";

/** For a public page that this build doesn't have. */
export function SiteNotFoundPage() {
  // The title is set in an effect, so it changes after the page has been committed.
  useNotFoundTitle();
  return (
    <SiteFrame>
      <SiteHeader />
      <main
        id="main-content"
        className="flex flex-1 flex-col items-center justify-center px-5 pt-8 pb-24 text-center"
      >
        <div aria-hidden className="relative mb-14 grid h-36 w-72 place-items-center">
          <span className="absolute inset-0 -rotate-6 bg-accent-tint outline outline-accent/40">
            {corners.map((corner) => (
              <span key={corner} className={`absolute size-2 bg-canvas outline outline-accent ${corner}`} />
            ))}
          </span>
          <span className="relative text-[7rem]/none font-semibold tracking-tighter text-accent-fg">404</span>
        </div>
        <p className="font-mono text-xs tracking-widest text-fg-tertiary uppercase">Page not found</p>
        <h1 className="mt-3 text-4xl font-semibold text-balance md:text-5xl">A little off canvas.</h1>
        <p className="mt-4 max-w-md text-base text-balance text-fg-secondary">
          We couldn’t find that page. The link may have changed, or there might be a typo in the address.
        </p>
        <p className="mt-3 text-base text-fg-secondary">
          Looking for {maker.name}’s other app? It’s at{" "}
          <OutsideLink href={maker.href}>{maker.site}</OutsideLink>
        </p>
        <Button variant="inverse" size="lg" className="mt-8" render={<Link to="/" />}>
          Back to Zumo
        </Button>
        <p className="mt-8 text-sm text-fg-tertiary">
          Need a hand? <MailLink>Get in touch</MailLink>
        </p>
      </main>
    </SiteFrame>
  );
}

/** A route without its page has no head of its own. */
function useNotFoundTitle(): void {
  // "/blog/missing" counts as a post, while "/blog" without the closing slash gets the general
  // title. When the answer changes, the cleanup runs before the next effect, so the title
  // remembered there is still the one from before this page.
  const isPost = useLocation({ select: ({ pathname }) => pathname.startsWith("/blog/") });
  useEffect(() => {
    const before = document.title;
    document.title = isPost ? "Post not found | Zumo" : notFoundTitle;
    return () => void (document.title = before);
  }, [isPost]);
}
