/*
 * Shows a provider with the state of its key and, for admins, what can be done about it: a button
 * to add a key, or a menu to move, replace or remove one. Choosing one of the last two, or adding,
 * swaps the control for an editor or a removal below the row. While that is open the list is held
 * still, and afterwards the row closes, tells the page and gives the focus back. A row that
 * changes lists is mounted anew, so there the page asks for the focus through `focus`.
 */
import { useEffect, useId, useRef, useState } from "react";
import type { ModelProvider, ProviderKey } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { apiUrl } from "~/pages/platform/media.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { DragIcon, iconSize, MoreIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from "~/pages/ui/menu.tsx";
import { keyFacts, keyFailure } from "./key-facts.ts";
import { ProviderKeyEditor } from "./provider-key-editor.tsx";
import { ProviderKeyRemoval } from "./provider-key-removal.tsx";

/**
 * Positions count from 0 among the shown rows, and `move` takes the position to end at, not a
 * distance.
 */
interface KeyPlace {
  readonly index: number;
  readonly count: number;
  readonly move: (to: number) => void;
}

interface ProviderKeyRowProps {
  readonly provider: ModelProvider;
  readonly organizationId: string;
  readonly admin: boolean;
  /** What is known of the organization's key, if it has one. */
  readonly credential?: ProviderKey;
  /** Keys can be saved right now. */
  readonly enabled: boolean;
  /**
   * Shows the drag icon; the dragging itself belongs to the list around the row.
   */
  readonly handle?: boolean;
  /** Among the rows with a key. */
  readonly place?: KeyPlace;
  /** Keeps the rows in place while this one is open; gives what lets go. */
  readonly onOpen?: () => () => void;
  /**
   * `hasKey` is the state after the change, which tells the page in which list the row will be.
   */
  readonly onChanged: (text: string, hasKey: boolean) => void;
  /** Takes the focus, once. */
  readonly focus: boolean;
  readonly onFocused: () => void;
}

/** One model provider, and the organization's key for it. */
export function ProviderKeyRow(props: ProviderKeyRowProps) {
  const { provider, organizationId, admin, credential, enabled, handle, place, onOpen, onChanged } = props;
  const { name, logoUrl, capabilities } = provider;
  const editorId = useId();
  // One value for both, so the editor and the removal can't be open together.
  const [open, setOpen] = useState<"editor" | "removal">();
  const isOpen = open !== undefined;
  const { section, control } = useRowFocus(isOpen, props.focus, props.onFocused);
  // What `onOpen` returns is the effect's cleanup, so the hold is let go on closing and also when
  // an open row is unmounted. `onOpen` must stay the same function between renders: a new one each
  // time would let go and hold again, and as the list counts holds in its state, that would render
  // it again without end.
  useEffect(() => (isOpen ? onOpen?.() : undefined), [isOpen, onOpen]);
  // Undefined without a credential, so a provider that has no key shows no failure.
  const failure = credential && keyFailure(name, credential, admin);
  const close = () => setOpen(undefined);
  const finish = (text: string, hasKey: boolean) => {
    close();
    onChanged(text, hasKey);
  };
  return (
    <section ref={section} aria-label={`${name} key`} tabIndex={-1} className="p-4">
      <div className="flex items-center gap-3">
        {handle && <DragIcon size={iconSize.md} className="cursor-grab text-fg-tertiary" />}
        {logoUrl && <img src={apiUrl(logoUrl).href} alt="" width={32} height={32} draggable={false} />}
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center gap-1.5">
            <h3 className="text-row-title wrap-anywhere">{name}</h3>
            {capabilities.map((capability) => (
              <Chip key={capability} variant="tag">
                {capability}
              </Chip>
            ))}
          </div>
          <p className="mt-1 text-meta wrap-anywhere">
            {credential ? keyFacts(provider, credential) : "Not configured"}
          </p>
          {failure && <p className="mt-1 text-xs text-danger-fg">{failure}</p>}
        </div>
        {admin && !open && !credential && (
          <Button
            ref={control}
            variant="secondary"
            size="sm"
            aria-label={`Add ${name} key`}
            aria-expanded={false}
            aria-controls={editorId}
            disabled={!enabled}
            onClick={() => setOpen("editor")}
          >
            Add key
          </Button>
        )}
        {admin && !open && credential && (
          <Menu>
            <MenuTrigger
              ref={control}
              render={
                <IconButton label={`${name} key options`}>
                  <MoreIcon />
                </IconButton>
              }
            />
            {/* What the menu opens takes the focus itself, and the button has gone by the time the menu has closed. */}
            <MenuContent finalFocus={() => control.current ?? false}>
              {place && place.count > 1 && <MoveItems {...place} />}
              <MenuItem disabled={!enabled} onClick={() => setOpen("editor")}>
                Replace key
              </MenuItem>
              <MenuItem tone="danger" onClick={() => setOpen("removal")}>
                Remove key
              </MenuItem>
            </MenuContent>
          </Menu>
        )}
      </div>
      {open === "editor" && (
        <ProviderKeyEditor
          id={editorId}
          provider={provider}
          organizationId={organizationId}
          enabled={enabled}
          onSaved={(text) => finish(text, true)}
          onClose={close}
        />
      )}
      {open === "removal" && (
        <ProviderKeyRemoval
          provider={provider}
          organizationId={organizationId}
          onRemoved={(text) => finish(text, false)}
          onClose={close}
        />
      )}
    </section>
  );
}

/**
 * The ends are switched off rather than left out: in a list of 3, index 0 can't move up and index
 * 2 can't move down. The caller leaves both out when there is just one row.
 */
function MoveItems({ index, count, move }: KeyPlace) {
  return (
    <>
      <MenuItem disabled={index === 0} onClick={() => move(index - 1)}>
        Move up
      </MenuItem>
      <MenuItem disabled={index === count - 1} onClick={() => move(index + 1)}>
        Move down
      </MenuItem>
      <MenuSeparator />
    </>
  );
}

/** Gives the focus back to the row's control after what it opened, and when the page asks for it. */
function useRowFocus(isOpen: boolean, isAsked: boolean, onFocused: () => void) {
  const section = useRef<HTMLElement>(null);
  const control = useRef<HTMLButtonElement>(null);
  // Starts as false, so a closed row doesn't grab the focus when the page first renders.
  const wasOpen = useRef(false);
  useEffect(() => {
    // The control isn't rendered while the row is open. By the time this effect runs, the closing
    // render has put it back and filled the ref.
    if (wasOpen.current && !isOpen) control.current?.focus();
    wasOpen.current = isOpen;
  }, [isOpen]);
  useEffect(() => {
    if (!isAsked) return;
    // A disabled button can't take the focus, and people who aren't admins have no control at all.
    // The section takes it then, which is what its `tabIndex` of -1 is for.
    const isUsable = control.current && !control.current.disabled;
    (isUsable ? control.current : section.current)?.focus();
    // Clears the page's request; otherwise it would stay set and a row mounted later could take
    // the focus again.
    onFocused();
  }, [isAsked, onFocused]);
  return { section, control };
}
