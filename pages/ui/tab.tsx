import { Tabs as Headless } from "@base-ui/react/tabs";
import { type ComponentProps, createContext, useContext } from "react";
import { cn } from "./class-names.ts";
import { segmentedItemVariants } from "./segmented.tsx";

export type TabVariant = "text" | "line" | "pill" | "icon";

/** A tab list hands its variant to the tabs inside it. */
export const TabVariantContext = createContext<TabVariant>("text");

const plain = "inline-flex shrink-0 items-center justify-center text-sm font-medium select-none";
const tinted = cn(
  plain,
  "film rounded-lg transition-colors over:text-fg over:film-state-hover data-active:text-fg data-active:film-state-selected",
);

const looks: Readonly<Record<TabVariant, string>> = {
  text: segmentedItemVariants(),
  line: cn(
    plain,
    "relative -mb-px h-10 text-fg-secondary transition-colors over:text-fg data-active:text-fg pointer-coarse:h-11",
    "after:absolute after:inset-x-0 after:bottom-0 after:h-0.5 after:rounded-full after:bg-transparent after:transition-colors data-active:after:bg-fg",
  ),
  pill: cn(tinted, "h-8 px-3 text-fg-tertiary pointer-coarse:h-11"),
  icon: cn(
    tinted,
    "size-8 text-fg-secondary pointer-coarse:size-11 [&_.lucide:not([class*='size-'])]:size-4",
  ),
};

type TabProps = Omit<ComponentProps<typeof Headless.Tab>, "className"> & { readonly className?: string };

export function Tab({ className, ...rest }: TabProps) {
  const variant = useContext(TabVariantContext);
  return <Headless.Tab className={cn(looks[variant], "data-disabled:opacity-50", className)} {...rest} />;
}
