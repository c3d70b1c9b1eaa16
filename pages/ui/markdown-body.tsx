import { Link } from "@tanstack/react-router";
import type { Root } from "hast";
import {
  type ComponentProps,
  createContext,
  isValidElement,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  useContext,
} from "react";
import Markdown, { defaultUrlTransform } from "react-markdown";
import remarkGfm from "remark-gfm";
import { pathFromLink } from "~/pages/base/file-links.ts";
import { mentionSchemePattern, parseMentionLink } from "~/pages/base/mentions.ts";
import { outsideAddress } from "~/pages/base/web-addresses.ts";
import { isServicePicture } from "~/pages/platform/media.ts";
import { drawnText } from "./drawn-text.ts";
import { isLongMarkdown, markdownLimits } from "./markdown-limits.ts";
import "./markdown.css";
import type { LinkTarget, MarkdownLinks, MarkdownProps } from "./markdown-links.ts";
import { PlainText } from "./plain-text.tsx";

/** Links read it when they render, so a tree from the cache acts on the present links. */
const LinksContext = createContext<MarkdownLinks | undefined>(undefined);

/** What stands in a link can't be another one. */
const LinkedContext = createContext(false);

/** A long thread renders its messages again and again; the oldest unused tree goes first. */
const trees = new Map<string, ReactElement>();
const treeLimit = 500;

/** A Markdown text as page content. Loaded on demand by `MarkdownText`. */
export default function MarkdownBody({ text, id, links, html = false, rehypePlugins }: MarkdownProps) {
  const render = () => {
    if (isLongMarkdown(text)) return <PlainText>{text}</PlainText>;
    try {
      return Markdown({
        children: text,
        remarkPlugins: [remarkGfm, markdownLimits],
        rehypePlugins: [ownDirections, ...(rehypePlugins ?? [])],
        skipHtml: !html,
        components: { input: TaskBox, a: TextLink, code: TextCode, img: TextPicture },
        urlTransform: keepMentions,
      });
    } catch {
      return <PlainText>{text}</PlainText>;
    }
  };
  const tree =
    id === undefined ? render() : remembered([html, pluginsKey(rehypePlugins), id, text].join("\n"), render);
  return (
    <div className="markdown">
      <LinksContext value={links}>{tree}</LinksContext>
    </div>
  );
}

function remembered(key: string, render: () => ReactElement): ReactElement {
  const tree = trees.get(key) ?? render();
  trees.delete(key);
  trees.set(key, tree);
  const [oldest] = trees.keys();
  if (trees.size > treeLimit && oldest !== undefined) trees.delete(oldest);
  return tree;
}

/** Arabic and Hebrew run from the right, their lists and quotes included. Code never does. */
function ownDirections() {
  return ({ children }: Root): void => {
    for (const block of children)
      if (block.type === "element") block.properties["dir"] = block.tagName === "pre" ? "ltr" : "auto";
  };
}

/** Plugins and their options have no text to tell them apart by, so each gets a number. */
const numbers = new WeakMap<object, number>();
let lastNumber = 0;

function pluginsKey(plugin: unknown): string {
  if (Array.isArray(plugin)) return `[${plugin.map(pluginsKey).join()}]`;
  if (typeof plugin !== "function" && (typeof plugin !== "object" || !plugin)) return String(plugin);
  const number = numbers.get(plugin) ?? ++lastNumber;
  numbers.set(plugin, number);
  return `${number}`;
}

/** Mentions are links of our own; anything else that could run code is emptied. */
function keepMentions(url: string, attribute: string): string | undefined {
  if (attribute === "href" && mentionSchemePattern.test(url)) return url;
  return defaultUrlTransform(url) || undefined;
}

function TextLink({ href = "", title, children }: ComponentProps<"a">) {
  const links = useContext(LinksContext);
  if (mentionSchemePattern.test(href)) {
    const mention = parseMentionLink(href, textOf(children));
    return (mention && links?.mention?.(mention)) ?? <span title={title}>{children}</span>;
  }
  const leadsOutside = links ? (links.external ?? hasScheme) : isWebOrMail;
  if (leadsOutside(href)) {
    const address = outsideAddress(href);
    return (
      // Its words, and its title, may claim to lead elsewhere.
      <a href={address} title={address} target="_blank" rel="noopener noreferrer">
        <LinkedContext value>{children}</LinkedContext>
      </a>
    );
  }
  const target = href ? links?.opens(pathFromLink(href)) : undefined;
  if (!target) return <span title={title}>{children}</span>;
  return (
    <InAppLink target={target} title={title}>
      {children}
    </InAppLink>
  );
}

/** Loading a picture tells whoever keeps it that the text was read, and the address can carry what the text knew. */
function TextPicture({ src = "", alt, title }: ComponentProps<"img">) {
  const isLinked = useContext(LinkedContext);
  if (isServicePicture(src)) return <img src={src} alt={alt} title={title} />;
  const words = drawnText(alt || src);
  return isLinked ? words : <TextLink href={src}>{words}</TextLink>;
}

function TextCode({ className, children }: ComponentProps<"code">) {
  const links = useContext(LinksContext);
  // Fenced blocks end with a line feed, unless they are coloured; their lines never wrap.
  const isBlock = typeof children !== "string" || children.includes("\n");
  const code = <code className={className}>{isBlock ? children : drawnText(children)}</code>;
  if (isBlock || className) return code;
  const text = children.trim();
  const target = links?.opens(pathFromLink(text), text);
  if (!target) return links?.code?.(text, code) ?? code;
  return (
    <InAppLink target={target} code>
      {code}
    </InAppLink>
  );
}

/** The box of a task in a list says how the task stands; it can't be pressed. */
function TaskBox({ type, checked, disabled }: ComponentProps<"input">) {
  return (
    <input
      type={type}
      aria-label={checked ? "Done" : "Not done"}
      checked={checked}
      disabled={disabled}
      readOnly
    />
  );
}

interface InAppLinkProps {
  readonly target: LinkTarget;
  readonly title?: string | undefined;
  readonly code?: boolean;
  readonly children: ReactNode;
}

function InAppLink({ target, title, code = false, children }: InAppLinkProps) {
  const open = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault();
    target.open(event.currentTarget);
  };
  const common = { title, onClick: open, "data-code": code ? "" : undefined };
  if (!target.search) {
    return (
      <button type="button" {...common}>
        {children}
      </button>
    );
  }
  return (
    <Link to="/" search={target.search} {...common}>
      {children}
    </Link>
  );
}

function hasScheme(href: string): boolean {
  return /^(?:[a-z][a-z\d+.-]*:|\/\/)/i.test(href);
}

/** Where nobody says what links open, a press on one must not take the app elsewhere. */
function isWebOrMail(href: string): boolean {
  return /^(?:https?:|mailto:|\/\/)/i.test(href);
}

function textOf(node: ReactNode): string {
  if (typeof node === "string" || typeof node === "number") return String(node);
  if (Array.isArray(node)) return node.map(textOf).join("");
  return isValidElement<{ readonly children?: ReactNode }>(node) ? textOf(node.props.children) : "";
}
