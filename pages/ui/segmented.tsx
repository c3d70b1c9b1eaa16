import { Toggle } from "@base-ui/react/toggle";
import { ToggleGroup } from "@base-ui/react/toggle-group";
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from "react";
import { classVariants } from "./button.tsx";
import { cn } from "./class-names.ts";

export const segmentedVariants = classVariants("relative inline-flex gap-0.5 rounded-xl bg-fill p-1", {
  variants: { size: { sm: "h-8", md: "h-(--control-h)" }, pill: { true: "rounded-full", false: "" } },
  defaultVariants: { size: "md", pill: false },
});

export const segmentedItemVariants = classVariants(
  cn(
    "relative inline-flex h-full items-center justify-center gap-1.5 rounded-lg font-medium",
    "whitespace-nowrap text-fg-secondary transition-colors select-none over:text-fg",
    "aria-pressed:bg-control aria-pressed:text-fg aria-pressed:shadow-ui-edge",
    "data-active:bg-control data-active:text-fg data-active:shadow-ui-edge",
    "in-data-sliding:aria-pressed:bg-transparent in-data-sliding:aria-pressed:shadow-none",
    "data-disabled:pointer-events-none data-disabled:opacity-50 [&_.lucide:not([class*='size-'])]:size-(--icon)",
  ),
  {
    variants: {
      size: { sm: "px-2 text-xs [--icon:14px]", md: "px-3 text-sm [--icon:16px]" },
      pill: { true: "rounded-full", false: "" },
    },
    compoundVariants: [
      { size: "sm", pill: true, class: "min-w-6" },
      { size: "md", pill: true, class: "min-w-7 pointer-coarse:min-w-9" },
    ],
    defaultVariants: { size: "md", pill: false },
  },
);

interface SegmentedItem<Value extends string> {
  readonly value: Value;
  readonly label: ReactNode;
  readonly title?: string;
}

interface SegmentedControlProps<Value extends string> {
  /** Nothing while none of them holds. */
  readonly value: Value | undefined;
  readonly onValueChange: (value: Value) => void;
  readonly items: readonly SegmentedItem<Value>[];
  readonly size?: "sm" | "md";
  readonly pill?: boolean;
  readonly className?: string;
  readonly "aria-label"?: string;
}

/** One choice of a few, whose mark slides from item to item. */
export function SegmentedControl<Value extends string>({
  value,
  onValueChange,
  items,
  size = "md",
  pill = false,
  className,
  "aria-label": label,
}: SegmentedControlProps<Value>) {
  const track = useRef<HTMLDivElement>(null);
  const thumb = useThumb(track, value);
  // Whoever comes by keyboard begins at what is chosen. Inside, the arrows decide.
  const [isInside, setInside] = useState(false);
  const isChosen = items.some((item) => item.value === value);
  return (
    <ToggleGroup
      ref={track}
      aria-label={label}
      data-sliding={thumb ? "" : undefined}
      onFocus={() => setInside(true)}
      onBlur={({ currentTarget, relatedTarget }) => setInside(currentTarget.contains(relatedTarget))}
      value={value === undefined ? [] : [value]}
      onValueChange={([next]) => {
        // Pressing the pressed item would empty the choice.
        if (next !== undefined) onValueChange(next);
      }}
      className={cn(segmentedVariants({ size, pill }), className)}
    >
      {thumb && (
        <span
          aria-hidden
          className={cn(
            "pointer-events-none absolute inset-y-1 left-0 rounded-lg bg-control shadow-ui-edge",
            "transition-[translate,width] duration-slow",
            pill && "rounded-full",
          )}
          style={{ width: thumb.width, translate: thumb.left }}
        />
      )}
      {items.map((item) => (
        <Toggle
          key={item.value}
          value={item.value}
          data-value={item.value}
          title={item.title}
          className={segmentedItemVariants({ size, pill })}
          {...(isChosen && !isInside && { tabIndex: item.value === value ? 0 : -1 })}
        >
          {item.label}
        </Toggle>
      ))}
    </ToggleGroup>
  );
}

interface Thumb {
  readonly left: number;
  readonly width: number;
}

/** Where the pressed item lies, followed as labels and windows change size. */
function useThumb(track: RefObject<HTMLElement | null>, value = ""): Thumb | undefined {
  const [thumb, setThumb] = useState<Thumb>();
  useLayoutEffect(() => {
    const element = track.current;
    if (!element) return undefined;
    const measure = () => {
      const pressed = element.querySelector<HTMLElement>(`[data-value="${CSS.escape(value)}"]`);
      setThumb((before) => {
        if (!pressed) return undefined;
        const { offsetLeft: left, offsetWidth: width } = pressed;
        return before?.left === left && before.width === width ? before : { left, width };
      });
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    for (const button of element.querySelectorAll("button")) sizes.observe(button);
    return () => sizes.disconnect();
  }, [track, value]);
  return thumb;
}

interface PreviewSourceToggleProps {
  /** Nothing while the file shows in another way, as in its editor. */
  readonly source: boolean | undefined;
  readonly onSource: (source: boolean) => void;
}

export function PreviewSourceToggle({ source, onSource }: PreviewSourceToggleProps) {
  return (
    <SegmentedControl
      aria-label="Show as"
      size="sm"
      value={source === undefined ? undefined : source ? "source" : "preview"}
      onValueChange={(value) => onSource(value === "source")}
      items={[
        { value: "preview", label: "Preview" },
        { value: "source", label: "Source" },
      ]}
    />
  );
}
