import { Fragment, type ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

/** One line, or two short ones that belong on lines of their own. */
type HeadingText = string | readonly [string, string];

interface HeadingProps {
  readonly id?: string;
  readonly text: HeadingText;
  readonly className?: string;
}

export function PageTitle({ text, className }: HeadingProps) {
  return (
    <h1 className={cn("text-4xl font-semibold tracking-tight text-balance md:text-6xl", className)}>
      {linesOf(text)}
    </h1>
  );
}

export function SectionTitle({ id, text, className }: HeadingProps) {
  return (
    <h2 id={id} className={cn("text-4xl font-semibold text-balance max-md:text-3xl", className)}>
      {linesOf(text)}
    </h2>
  );
}

/** The paragraph that says what a page or section is about. */
export function Lead({ className, children }: { readonly className?: string; readonly children: ReactNode }) {
  return <p className={cn("max-w-xl text-xl text-pretty text-fg-secondary", className)}>{children}</p>;
}

function linesOf(text: HeadingText): ReactNode {
  if (typeof text === "string") return text;
  return text.map((line, index) => (
    <Fragment key={line}>
      {index > 0 && <br />}
      {line}
    </Fragment>
  ));
}
