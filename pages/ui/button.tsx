/*
 * Draws buttons, the counts in their labels and the spinner that shows a running action. Button
 * works out a class list from its props and the surrounding group, prepares its content for the
 * pending state, and hands both to the headless button or to an element that the caller passes in.
 * Class lists are merged so that later classes win, which makes their order matter: base,
 * variants, compound variants, leading-icon padding, then the caller's className. Finished looks
 * are kept in a map that all buttons share.
 */
import { Button as HeadlessButton } from "@base-ui/react/button";
import { useRender } from "@base-ui/react/use-render";
import { cva, type VariantProps } from "class-variance-authority";
import {
  Children,
  type ComponentProps,
  createContext,
  isValidElement,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  useContext,
  useRef,
} from "react";
import { cn } from "./class-names.ts";
import { Spoken } from "./spoken.tsx";

/** Makes a function from chosen options to a class list, in which the later of two rules wins. */
export const classVariants: typeof cva = (base, config) => {
  // cva only joins classes; cn then settles the conflicts between them.
  const classes = cva(base, config);
  return (options) => cn(classes(options));
};

/** True where every button has round ends, as on the site and in floating bars. */
export const ButtonGroupContext = createContext(false);

const onColor = "over:film-on-white/10 press:film-on-white/15";
const onSurface = "over:film-state-hover press:film-state-press";

/**
 * The link variant is empty in the table because its classes must come after those of the sizes:
 * as a compound variant, its h-auto and p-0 beat h-8 and px-3. A round sm icon button grows to 44
 * pixels for a finger, but its 6 pixel transparent border and clipped background leave 32 to see,
 * and the negative margin keeps its room in the layout at 32.
 */
export const buttonVariants = classVariants(
  cn(
    "film inline-flex shrink-0 items-center justify-center gap-1.5 rounded-lg text-sm font-medium",
    "whitespace-nowrap no-underline select-none transition-colors",
    "data-disabled:opacity-50 [&_.lucide:not([class*='size-'])]:size-(--icon)",
  ),
  {
    variants: {
      variant: {
        primary: cn(
          "bg-accent text-white",
          onColor,
          "data-disabled:bg-fill data-disabled:text-fg-disabled data-disabled:opacity-100",
        ),
        inverse: "bg-inverse text-fg-inverse over:film-fg-inverse/10 press:film-fg-inverse/15",
        white: cn("bg-white text-on-white shadow-ui-edge", onColor),
        secondary: cn("bg-control text-fg shadow-ui-edge", onSurface),
        soft: cn("bg-fill text-fg", onSurface),
        quiet: cn("text-fg-disabled over:text-fg-tertiary", onSurface),
        bare: "text-fg-secondary over:text-fg data-popup-open:text-fg",
        ghost: cn("text-fg aria-pressed:film-state-selected", onSurface),
        dim: cn("text-fg-secondary over:text-fg data-popup-open:text-fg", onSurface),
        danger: cn("bg-danger text-white", onColor),
        "danger-soft": cn("bg-danger-tint text-danger-fg", onSurface),
        link: "",
      },
      size: {
        "2xs": "h-5 gap-1 px-1.5 text-xs pointer-coarse:reach-3 [--icon:12px]",
        xs: "h-7 gap-1 px-2.5 text-xs pointer-coarse:reach-2 [--icon:14px]",
        sm: "h-8 px-3 pointer-coarse:h-11 [--icon:16px]",
        row: "h-8 px-3 pointer-coarse:reach-1.5 [--icon:16px]",
        body: "h-8 px-3 text-base pointer-coarse:h-11 [--icon:16px]",
        md: "h-(--control-h) px-4 [--icon:16px]",
        lg: "h-11 gap-2 rounded-xl px-5 text-base [--icon:20px]",
        multiline: cn(
          "min-h-(--control-h) min-w-0 shrink px-4 py-2 text-start wrap-anywhere whitespace-normal",
          "[--icon:16px]",
        ),
      },
      iconOnly: { true: "aspect-square p-0", false: "" },
      round: { true: "rounded-full", false: "" },
    },
    compoundVariants: [
      { variant: "ghost", iconOnly: true, class: "text-fg-secondary over:text-fg aria-pressed:text-fg" },
      {
        size: "sm",
        iconOnly: true,
        round: true,
        class:
          "pointer-coarse:-m-1.5 pointer-coarse:border-6 pointer-coarse:border-transparent pointer-coarse:bg-clip-padding",
      },
      {
        variant: "link",
        class: cn(
          "inline h-auto min-h-0 rounded-sm p-0 text-xs font-normal text-fg-tertiary underline underline-offset-3",
          "over:text-fg pointer-coarse:h-auto",
          "pointer-coarse:after:inset-x-0 pointer-coarse:after:-inset-y-3 pointer-coarse:after:absolute pointer-coarse:after:content-['']",
        ),
      },
      { variant: "link", size: "body", class: "text-sm" },
    ],
    defaultVariants: { variant: "primary", size: "md", iconOnly: false, round: false },
  },
);

type ButtonOptions = VariantProps<typeof buttonVariants>;
type ButtonSize = NonNullable<ButtonOptions["size"]>;

/**
 * The headless button also takes a function as className. Only a string can be merged with the
 * look, so the prop is left out and declared anew.
 */
export type ButtonProps = Omit<ComponentProps<typeof HeadlessButton>, "className"> & {
  readonly variant?: NonNullable<ButtonOptions["variant"]> | undefined;
  readonly size?: ButtonSize | undefined;
  readonly iconOnly?: boolean | undefined;
  readonly round?: boolean | undefined;
  /** Whether its action runs: the button shows it, keeps its width and swallows clicks. */
  readonly pending?: boolean | undefined;
  readonly className?: string | undefined;
};

/** The room of a leading icon, and of the spinner that takes its place. */
const leadingSlots: Readonly<Record<ButtonSize, readonly [padding: string, width: string]>> = {
  "2xs": ["ps-1.5", "w-3"],
  xs: ["ps-2", "w-3.5"],
  sm: ["ps-2", "w-4"],
  row: ["ps-2", "w-4"],
  body: ["ps-2", "w-4"],
  md: ["ps-3", "w-4"],
  lg: ["ps-4", "w-5"],
  multiline: ["ps-3", "w-4"],
};

/** Long enough for the page to show that an action runs. */
const onePressMs = 50;

/**
 * The pending prop has three states. Undefined leaves children and onClick as they are. False
 * already wraps the children and guards against double clicks. True adds the spinner and swallows
 * clicks. A button that starts something should pass false while idle: the wrapper then keeps its
 * place, and the children stay mounted when pending begins.
 */
export function Button({
  variant = "primary",
  size = "md",
  iconOnly = false,
  round,
  pending,
  disabled = false,
  onClick,
  className,
  render,
  children,
  ...rest
}: ButtonProps) {
  const grouped = useContext(ButtonGroupContext);
  // A ref, not state: the second click must see it at once, perhaps before React has drawn again.
  const isPressed = useRef(false);
  /** A double click may be over before the page shows what its first half began. */
  const pressOnce: typeof onClick = (event) => {
    // For a click, detail counts the presses in a row: 1, then 2 for a double click, and 0 from
    // the keyboard. Only the later clicks of a series are dropped, and preventDefault keeps them
    // from submitting a form.
    if (isPressed.current && event.detail > 1) {
      event.preventDefault();
      return;
    }
    isPressed.current = true;
    setTimeout(() => (isPressed.current = false), onePressMs);
    onClick?.(event);
  };
  const [, slotWidth] = leadingSlots[size];
  const led = !iconOnly && variant !== "link" && startsWithIcon(children);
  // An explicit round={false} has to win over the group, hence ?? and not ||.
  const isRound = round ?? (grouped && size !== "multiline" && variant !== "link");
  const look = lookOf(variant, size, iconOnly, isRound, led);
  // The wrapper with display "contents" has no box, so the children remain flex items of the
  // button. With a leading icon, the spinner takes a slot of the icon's width and the icon is
  // hidden. Otherwise it lies over the label, which turns transparent but still takes its space.
  // Either way the width holds.
  const content =
    pending === undefined ? (
      children
    ) : (
      <>
        {pending && (
          <span className={cn("grid place-items-center", led ? slotWidth : "absolute inset-0")}>
            <Spinner size="sm" className="animate-fade" />
          </span>
        )}
        <span className={cn("contents", pending && (led ? "[&>:first-child]:hidden" : hiddenText))}>
          {children}
        </span>
      </>
    );
  // The rest comes last, so a caller's own data or aria attributes replace these. While pending,
  // the click's default is prevented too, which stops a form's submit or a link's navigation.
  const props = {
    "data-slot": "button",
    "data-size": size,
    "data-pending": pending || undefined,
    "aria-busy": pending || undefined,
    onClick: pending === undefined ? onClick : pending ? preventDefault : pressOnce,
    className: className === undefined ? look : cn(look, className),
    ...rest,
  };
  // A link stays a link, and takes only the button's look.
  if (isValidElement<Record<string, unknown>>(render))
    return <Rendered render={render} props={{ ...props, children: content }} />;
  // With both disabled and pending set, the element isn't disabled, so it keeps the focus.
  return (
    <HeadlessButton disabled={disabled && !pending} {...props}>
      {content}
    </HeadlessButton>
  );
}

interface RenderedProps {
  readonly render: ReactElement<Record<string, unknown>>;
  readonly props: Record<string, unknown>;
}

/**
 * A component of its own because useRender is a hook, and Button may not call one after a
 * condition.
 */
function Rendered({ render, props }: RenderedProps) {
  return useRender({ render, props });
}

/**
 * Grows only with the combinations of options in use, as the caller's className is never part of a
 * look.
 */
const looks = new Map<string, string>();

/** Screens draw hundreds of buttons in few looks, so each look's classes are worked out once. */
function lookOf(
  variant: ButtonOptions["variant"],
  size: ButtonSize,
  iconOnly: boolean,
  round: boolean,
  led: boolean,
): string {
  // Whatever affects the classes must be in the key, or two looks would share one entry. An
  // example is "ghost sm true false false".
  const key = `${variant} ${size} ${iconOnly} ${round} ${led}`;
  let look = looks.get(key);
  if (look === undefined) {
    // The slot's padding narrows only the start: a md button with a leading icon has 12 pixels
    // there and 16 at its end.
    look = cn(buttonVariants({ variant, size, iconOnly, round }), led && leadingSlots[size][0]);
    looks.set(key, look);
  }
  return look;
}

/**
 * Descendants need the important rule, since they may set colours of their own.
 */
const hiddenText = "text-transparent **:text-transparent!";

function preventDefault(event: MouseEvent) {
  event.preventDefault();
}

/** An icon before a label; a lone icon needs no room of its own. */
function startsWithIcon(children: ReactNode): boolean {
  // toArray drops null and booleans, so an icon left out by a condition doesn't count. Any
  // component in front counts as an icon, while a plain element such as a span doesn't.
  const [first, ...others] = Children.toArray(children);
  return others.length > 0 && isValidElement(first) && typeof first.type !== "string";
}

/** A count after a button's label: "Members · 4" to the eye, "Members 4" to a screen reader. */
export function ButtonCount({ children }: { readonly children: ReactNode }) {
  return (
    <span className="tabular-nums">
      <span aria-hidden className="me-1.5 opacity-70">
        ·
      </span>
      {children}
    </span>
  );
}

const spinnerBox = { sm: "size-3.5", md: "size-4", lg: "size-5" };

interface SpinnerProps {
  readonly size?: keyof typeof spinnerBox;
  readonly label?: string;
  readonly className?: string | undefined;
}

/**
 * The drawing is hidden from screen readers, so only a label can speak for it. Button passes none,
 * as its aria-busy already tells that it's busy.
 */
export function Spinner({ size = "md", label, className }: SpinnerProps) {
  return (
    <Spoken label={label}>
      <span
        aria-hidden
        className={cn("inline-grid shrink-0 place-items-center align-middle", spinnerBox[size], className)}
      >
        <span className="spinner" />
      </span>
    </Spoken>
  );
}
