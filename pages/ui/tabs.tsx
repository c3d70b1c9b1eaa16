import { Tabs as Headless } from "@base-ui/react/tabs";
import type { ComponentProps } from "react";
import { cn } from "./class-names.ts";
import { segmentedVariants } from "./segmented.tsx";
import { Tab, type TabVariant, TabVariantContext } from "./tab.tsx";

const lists: Readonly<Record<TabVariant, string>> = {
  text: segmentedVariants(),
  line: "flex gap-6 border-b border-line-subtle",
  pill: "flex gap-1",
  icon: "flex gap-1",
};

type ListProps = Omit<ComponentProps<typeof Headless.List>, "className"> & {
  readonly variant?: TabVariant;
  readonly className?: string;
};

function List({ variant = "text", className, ...rest }: ListProps) {
  return (
    <TabVariantContext value={variant}>
      <Headless.List className={cn(lists[variant], className)} {...rest} />
    </TabVariantContext>
  );
}

export const Tabs = { Root: Headless.Root, List, Tab, Panel: Headless.Panel };
