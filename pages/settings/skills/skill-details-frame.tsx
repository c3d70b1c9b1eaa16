/*
 * Lays out a skill's details as three parts of a dialog: a fixed head, a middle that scrolls, and
 * a foot for buttons. Callers fill these through props, and the one piece of state is whether the
 * middle has been scrolled.
 */
import { type ReactNode, type RefObject, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { DialogDescription, DialogTitle } from "~/pages/ui/dialog.tsx";
import { SkillPicturePlaceholder } from "./skill-cards.tsx";

interface SkillDetailsFrameProps {
  readonly name: string;
  readonly tag?: ReactNode;
  /** Where the skill lives, for those who can't see the page behind. */
  readonly where?: string;
  readonly more?: ReactNode;
  /**
   * Made by the dialog, which gives it the first focus. The element takes that focus through its
   * negative `tabIndex` without becoming a stop for the Tab key.
   */
  readonly scroller: RefObject<HTMLDivElement | null>;
  /** The buttons at the foot. */
  readonly actions?: ReactNode;
  /**
   * Scrolls between head and foot.
   */
  readonly children: ReactNode;
}

/** What the details of every skill look like: its name stays while its instructions scroll. */
export function SkillDetailsFrame(props: SkillDetailsFrameProps) {
  const { name, tag, where, more, scroller, actions, children } = props;
  // Draws the line under the head once something has scrolled beneath it. At the top the border is
  // transparent rather than absent, so that the content doesn't shift by its width.
  const [isScrolled, setScrolled] = useState(false);
  // The foot hides itself through `empty:hidden`, which works only if `actions` renders no element
  // at all when there are no buttons.
  return (
    <>
      <header className="flex shrink-0 items-center gap-3 ps-6 pe-16 pt-2 pb-4 sm:pt-6">
        <span className="size-12 shrink-0 overflow-hidden rounded-xl">
          <SkillPicturePlaceholder />
        </span>
        <div className="flex min-w-0 flex-1 items-center gap-2">
          <DialogTitle className="truncate">
            <span title={name}>{name}</span>
          </DialogTitle>
          {tag}
        </div>
        {where && <DialogDescription className="sr-only">{where}</DialogDescription>}
        {more && <div className="self-start sm:-mt-1">{more}</div>}
      </header>
      <div
        ref={scroller}
        tabIndex={-1}
        onScroll={({ currentTarget }) => setScrolled(currentTarget.scrollTop > 0)}
        className={cn(
          "min-h-0 flex-1 overflow-y-auto border-t px-6 py-2 outline-none",
          isScrolled ? "border-line-subtle" : "border-transparent",
        )}
      >
        {children}
      </div>
      <footer className="flex shrink-0 justify-end gap-2 px-6 pt-4 pb-6 empty:hidden max-sm:flex-col-reverse max-sm:*:w-full">
        {actions}
      </footer>
    </>
  );
}
