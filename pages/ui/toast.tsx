import { Toast as Headless } from "@base-ui/react/toast";
import { type ReactNode, type RefObject, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { Button } from "./button.tsx";
import { cn } from "./class-names.ts";
import { CloseIcon, ErrorIcon, iconSize, SuccessIcon } from "./icons.tsx";
import { activeToastAnchor, addToastAnchor, onToastAnchorChange, type ToastPlace } from "./toast-anchors.ts";
import { keepToastsLifted } from "./toast-lift.ts";

interface ToastAction {
  readonly label: string;
  readonly onClick: () => unknown;
}

interface ToastOptions {
  readonly action?: ToastAction | undefined;
  readonly detail?: ReactNode;
  /** One toast per id: another one under the same id takes its place. */
  readonly id?: string | undefined;
  /** Until somebody closes it: the person, or the work that it tells of. */
  readonly stays?: boolean;
}

interface ToastData {
  readonly action?: ToastAction | undefined;
}
type ToastRecord = ReturnType<typeof Headless.useToastManager<ToastData>>["toasts"][number];

const manager = Headless.createToastManager<ToastData>();
const doneTimeoutMs = 4000;

/** Tells of something under way, done or failed, near where the person works. Gives the toast's id. */
export const toast = Object.assign(
  (title: ReactNode, options: ToastOptions = {}) =>
    add(title, options, undefined, options.stays ? 0 : undefined),
  {
    /** Stays until it is closed. */
    error: (title: ReactNode, options: ToastOptions = {}) => add(title, options, "error", 0),
    /** Turns a showing toast into one of success, which then closes. */
    done: (id: string, title: ReactNode) =>
      manager.update(id, {
        title: tidy(title),
        description: undefined,
        type: "success",
        priority: "low",
        timeout: doneTimeoutMs,
        data: {},
      }),
    close: (id: string) => manager.close(id),
  },
);

function add(
  title: ReactNode,
  { action, detail, id }: ToastOptions,
  type: "error" | undefined,
  timeout: number | undefined,
): string {
  return manager.add({
    id,
    title: tidy(title),
    description: tidy(detail),
    type,
    timeout,
    priority: type === "error" ? "high" : "low",
    data: { action },
  });
}

/** A single full stop at the end goes; an ellipsis stays. */
function tidy(text: ReactNode): ReactNode {
  return typeof text === "string" ? text.replace(/(?<!\.)\.$/u, "") : text;
}

interface ToastAnchorProps {
  readonly at: ToastPlace;
  readonly className?: string;
}

const anchorPlaces: Readonly<Record<ToastPlace, string>> = {
  page: "inset-x-4 bottom-4",
  panel: "inset-x-4 bottom-4",
  player: "inset-x-4 bottom-4",
  chat: "inset-x-0 bottom-[calc(100%+8px+var(--lift,0px))] transition-[bottom] duration-slow",
};

/** A place where toasts may appear. Stands in a positioned element. */
export function ToastAnchor({ at, className }: ToastAnchorProps) {
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const element = ref.current;
    if (!element) return undefined;
    const remove = addToastAnchor(element, at);
    const drop = at === "chat" ? keepToastsLifted(element) : undefined;
    return () => {
      remove();
      drop?.();
    };
  }, [at]);
  return (
    <div
      ref={ref}
      data-toasts={at}
      className={cn("pointer-events-none absolute z-toast", anchorPlaces[at], className)}
    />
  );
}

/** Draws the toasts. Stands once in the document, outside the routes. */
export function Toaster() {
  return (
    <Headless.Provider toastManager={manager}>
      <ToastStack />
    </Headless.Provider>
  );
}

function ToastStack() {
  const anchor = useSyncExternalStore(onToastAnchorChange, activeToastAnchor, () => undefined);
  const { toasts } = Headless.useToastManager<ToastData>();
  const isPill = anchor?.dataset["toasts"] === "chat";
  const front = toasts.find(({ transitionStatus }) => transitionStatus !== "ending");
  return (
    <Headless.Portal container={anchor}>
      <Headless.Viewport
        className={cn(
          "pointer-events-none bottom-0 z-toast text-fg",
          anchor ? "absolute right-0" : "fixed right-4 bottom-4 w-[calc(100vw-32px)]",
          isPill ? "left-0" : "max-w-100",
          anchor && !isPill && "w-full",
        )}
      >
        {toasts.map((record) => (
          <ToastRow key={record.id} record={record} isPill={isPill} isFront={record === front} />
        ))}
      </Headless.Viewport>
    </Headless.Portal>
  );
}

interface ToastRowProps {
  readonly record: ToastRecord;
  readonly isPill: boolean;
  readonly isFront: boolean;
}

function ToastRow({ record, isPill, isFront }: ToastRowProps) {
  const ref = useRef<HTMLDivElement>(null);
  const isError = record.type === "error";
  const stays = record.timeout === 0;
  const hasDetail = record.description !== undefined && record.description !== null;
  return (
    <Headless.Root
      ref={ref}
      toast={record}
      swipeDirection={["left", "right"]}
      data-stays={stays || undefined}
      className={cn(
        "toast group flex",
        isPill
          ? "mx-auto min-h-8 w-fit max-w-4/5 rounded-2xl bg-raised max-md:max-w-3/5 pointer-coarse:min-h-11 pointer-coarse:rounded-[22px]"
          : "min-h-11 rounded-xl bg-overlay",
        isFront ? "shadow-ui-overlay" : "shadow-ui-edge data-expanded:shadow-ui-overlay",
      )}
    >
      <Headless.Content className="flex min-w-0 flex-1 overflow-hidden rounded-[inherit] transition-opacity data-behind:opacity-0 data-expanded:opacity-100">
        <div
          key={record.updateKey}
          className={cn(
            "flex min-w-0 flex-1 animate-fade gap-2",
            isPill ? "px-3 py-1.5 pointer-coarse:py-3" : "px-4 py-3",
            hasDetail ? "items-start" : "items-center",
          )}
        >
          {isError && (
            <ErrorIcon size={iconSize.md} className={cn("text-danger-fg", hasDetail && "mt-0.5")} />
          )}
          {record.type === "success" && (
            <SuccessIcon size={iconSize.md} className={cn("text-success-fg", hasDetail && "mt-0.5")} />
          )}
          <div className="min-w-0 flex-1 wrap-anywhere">
            <Headless.Title render={<p />} className="line-clamp-2 text-sm" />
            {hasDetail && <Headless.Description className="text-xs text-fg-secondary" />}
          </div>
          {record.data?.action && (
            <ActionButton action={record.data.action} record={record} toastRef={ref} round={isPill} />
          )}
        </div>
      </Headless.Content>
      {stays && (
        <span className="flex shrink-0 items-center transition-opacity pointer-coarse:pe-2 pointer-fine:absolute pointer-fine:-top-1.5 pointer-fine:-left-1.5 pointer-fine:opacity-0 pointer-fine:group-focus-within:opacity-100 pointer-fine:group-hover:opacity-100">
          <Headless.Close
            aria-label="Close"
            render={<Button variant="inverse" size="2xs" iconOnly round className="pointer-coarse:h-7" />}
          >
            <CloseIcon />
          </Headless.Close>
        </span>
      )}
    </Headless.Root>
  );
}

interface ActionButtonProps {
  readonly action: ToastAction;
  readonly record: ToastRecord;
  readonly toastRef: RefObject<HTMLDivElement | null>;
  readonly round: boolean;
}

function ActionButton({ action, record, toastRef, round }: ActionButtonProps) {
  const ref = useRef<HTMLElement>(null);
  const [isPending, setPending] = useState(false);
  const run = async () => {
    // An error stays, so that the action can replace it with its outcome.
    if (record.type !== "error") manager.close(record.id);
    const button = ref.current;
    setPending(true);
    try {
      await action.onClick();
    } catch {
      // The action tells of its own failure, usually in a toast under the same id.
    }
    setPending(false);
    if (!button?.isConnected && document.activeElement === document.body) toastRef.current?.focus();
  };
  return (
    <Button
      ref={ref}
      variant="soft"
      size="xs"
      round={round}
      className="-my-1 -me-1.5 self-center"
      pending={isPending}
      onClick={() => void run()}
    >
      {action.label}
    </Button>
  );
}
