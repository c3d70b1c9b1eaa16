import { Select as Headless } from "@base-ui/react/select";
import type { ComponentProps, ReactNode } from "react";
import { chipVariants } from "./chip.tsx";
import { cn } from "./class-names.ts";
import { CheckIcon, ChevronDownIcon, iconSize } from "./icons.tsx";
import { inputVariants } from "./input.tsx";
import { itemClass, popupBackdropClass, popupClass, positionerClass } from "./menu.tsx";

interface SelectItem<Value extends string> {
  readonly value: Value;
  readonly label: ReactNode;
}

type SelectProps<Value extends string> = Omit<
  ComponentProps<typeof Headless.Root<Value>>,
  "items" | "onValueChange" | "children" | "multiple"
> & {
  readonly items: readonly SelectItem<Value>[];
  readonly onValueChange?: (value: Value) => void;
  readonly placeholder?: string;
  readonly size?: "sm" | "md" | "lg" | "chip";
  readonly className?: string;
  readonly "aria-label"?: string;
  readonly finalFocus?: ComponentProps<typeof Headless.Popup>["finalFocus"];
};

export function Select<Value extends string>({
  items,
  onValueChange,
  placeholder,
  size = "md",
  className,
  "aria-label": label,
  finalFocus,
  ...rest
}: SelectProps<Value>) {
  const look =
    size === "chip"
      ? chipVariants({ pressable: true, className: "gap-1" })
      : cn(
          inputVariants({ size }),
          "film flex items-center justify-between gap-2 over:film-state-hover press:film-state-press",
          "data-popup-open:inset-ring data-popup-open:inset-ring-line-strong",
        );
  return (
    <Headless.Root
      items={items}
      onValueChange={(value) => {
        if (value !== null) onValueChange?.(value);
      }}
      {...rest}
    >
      <Headless.Trigger
        aria-label={label}
        className={cn(look, "select-none data-disabled:opacity-50", className)}
      >
        <Headless.Value
          placeholder={placeholder}
          className="min-w-0 truncate text-start data-placeholder:text-fg-tertiary"
        />
        <ChevronDownIcon size={iconSize.md} className="text-fg-tertiary" />
      </Headless.Trigger>
      <Headless.Portal>
        <Headless.Backdrop className={popupBackdropClass} />
        <Headless.Positioner
          align="start"
          sideOffset={4}
          alignItemWithTrigger={false}
          className={positionerClass}
        >
          <Headless.Popup finalFocus={finalFocus} className={cn(popupClass, "min-w-(--anchor-width)")}>
            {items.map((item) => (
              <Headless.Item key={item.value} value={item.value} className={cn(itemClass, "gap-4")}>
                <Headless.ItemText className="min-w-0 flex-1 truncate">{item.label}</Headless.ItemText>
                <span className="grid w-4 shrink-0 place-items-center">
                  <Headless.ItemIndicator>
                    <CheckIcon size={iconSize.md} />
                  </Headless.ItemIndicator>
                </span>
              </Headless.Item>
            ))}
          </Headless.Popup>
        </Headless.Positioner>
      </Headless.Portal>
    </Headless.Root>
  );
}
