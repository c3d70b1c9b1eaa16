import { Link, type LinkProps } from "@tanstack/react-router";
import type { ComponentProps, ReactNode } from "react";
import { supportAddress } from "~/pages/base/support-address.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ExternalIcon, iconSize, NextIcon } from "~/pages/ui/icons.tsx";

const textLinkClass = "underline underline-offset-3 transition-colors over:text-accent-fg";

interface MailAnchorProps extends ComponentProps<"a"> {
  readonly to?: string;
  readonly subject?: string;
}

/** Begins a message to the people who help, or to somebody else here. */
export function MailAnchor({ to = supportAddress, subject, children, ...props }: MailAnchorProps) {
  const query = subject === undefined ? "" : `?subject=${encodeURIComponent(subject)}`;
  return (
    <a href={`mailto:${to}${query}`} target="_blank" rel="noreferrer" {...props}>
      {children}
    </a>
  );
}

interface MailButtonProps {
  readonly subject: string;
  readonly children: string;
}

export function MailButton({ subject, children }: MailButtonProps) {
  return (
    <Button
      size="lg"
      className="h-auto min-h-11 shrink whitespace-normal"
      render={<MailAnchor subject={subject} />}
    >
      {children}
      <ExternalIcon aria-hidden />
    </Button>
  );
}

export function MailArrowLink({ subject, children }: MailButtonProps) {
  return (
    <MailAnchor subject={subject} className={arrowLinkClass}>
      {children}
      <ExternalIcon size={iconSize.md} aria-hidden />
    </MailAnchor>
  );
}

/** Reads as the address itself, unless the text has other words for it. */
export function MailLink({ children = supportAddress }: { readonly children?: string }) {
  return <MailAnchor className={textLinkClass}>{children}</MailAnchor>;
}

/** To a site of somebody else, which gets no hold on this one. */
export function OutsideLink({ href, children }: { readonly href: string; readonly children: ReactNode }) {
  return (
    <a href={href} target="_blank" rel="noopener noreferrer" className={textLinkClass}>
      {children}
    </a>
  );
}

/** A link within a text. */
export function TextLink({ to, children }: { readonly to: LinkProps["to"]; readonly children: string }) {
  return (
    <Link to={to} className={textLinkClass}>
      {children}
    </Link>
  );
}

export const arrowLinkClass =
  "inline-flex min-h-11 items-center gap-2 text-base font-medium transition-colors over:text-accent-fg";

interface ArrowLinkProps {
  readonly to: LinkProps["to"];
  readonly hash?: string;
  /** It leaves this part of the site. */
  readonly leaves?: boolean;
  readonly children: ReactNode;
}

export function ArrowLink({ to, hash, leaves = false, children }: ArrowLinkProps) {
  const Arrow = leaves ? ExternalIcon : NextIcon;
  return (
    <Link to={to} {...(hash !== undefined && { hash })} className={arrowLinkClass}>
      {children}
      <Arrow size={iconSize.md} aria-hidden />
    </Link>
  );
}
