import type { ComponentProps, ReactElement } from "react";
import type { Options } from "react-markdown";
import type { MentionLink } from "~/pages/base/mentions.ts";

/** What a link in a text opens inside the app. */
export interface LinkTarget {
  /** Where the link leads when it is opened as a page: the search parameters of the home screen. */
  readonly search?: Readonly<Record<string, unknown>> | undefined;
  /** Receives the pressed element, beside which something may open. */
  readonly open: (element: HTMLElement) => void;
}

/** How the links of a text work in the place that shows it. */
export interface MarkdownLinks {
  /** What a workspace path opens; `text` is given when the path stood as inline code. */
  readonly opens: (path: string | undefined, text?: string) => LinkTarget | undefined;
  readonly mention?: ((mention: MentionLink) => ReactElement | undefined) | undefined;
  /** Which addresses open outside the app. */
  readonly external?: ((href: string) => boolean) | undefined;
  /** May replace inline code that opens nothing. */
  readonly code?:
    | ((text: string, element: ReactElement<ComponentProps<"code">>) => ReactElement | undefined)
    | undefined;
}

export interface MarkdownProps {
  readonly text: string;
  /** Who the text belongs to, such as a message: texts with an id are rendered once. */
  readonly id?: string | undefined;
  readonly links?: MarkdownLinks | undefined;
  /** Shows HTML in the text as the characters it is; otherwise it is left out. It is never markup. */
  readonly html?: boolean | undefined;
  readonly rehypePlugins?: Options["rehypePlugins"];
}
