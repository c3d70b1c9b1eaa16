/*
 * Lets someone build a list of people in a combobox with removable chips. The parent owns the
 * picked list, while the typed text stays here; each render turns that text and the organization's
 * people into choices, or into a sentence saying why there are none. Much of the event handling
 * keeps typed text from getting lost: when the list closes, a complete address is picked and an
 * unfinished name stays in the field. A pick without a person record stands for an invitation by
 * email, and it brings up the note on what invited people can do.
 */
import { Combobox } from "@base-ui/react/combobox";
import { useQuery } from "@tanstack/react-query";
import { type Ref, useEffect, useId, useRef, useState } from "react";
import { peopleQuery, useIsWorkspaceAdmin, useUserId } from "~/pages/base/people.ts";
import { Avatar } from "~/pages/ui/avatar.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { CloseIcon, iconSize, InviteIcon } from "~/pages/ui/icons.tsx";
import { fieldHygieneProps } from "~/pages/ui/input.tsx";
import { itemClass, popupClass, positionerClass } from "~/pages/ui/menu.tsx";
import { noChoiceText, peopleChoices, pickedText } from "./people-choices.ts";
import type { PickedPerson } from "./picked-people.ts";

interface PeoplePickerProps {
  readonly workspaceId: string;
  readonly value: readonly PickedPerson[];
  /**
   * Receives the whole new list, not the change, and the parent has to pass it back as value for
   * the chips to follow.
   */
  readonly onChange: (value: readonly PickedPerson[]) => void;
  /** The user ids of whoever is in the Space already. */
  readonly excluded?: readonly string[];
  /** The addresses with an invitation that still holds. */
  readonly invited?: readonly string[];
  readonly disabled?: boolean;
  /**
   * Points at the text input itself, so a parent can focus it or read text that hasn't become a
   * pick.
   */
  readonly inputRef?: Ref<HTMLInputElement>;
}

/**
 * One shared array, so the defaults above all keep the same identity between renders.
 */
const nobody: readonly string[] = [];

/** Picks people of the organization; those who run it may also invite others by their address. */
export function PeoplePicker({
  workspaceId,
  value,
  onChange,
  excluded = nobody,
  invited = nobody,
  disabled = false,
  inputRef,
}: PeoplePickerProps) {
  // Until the people arrive, and after a failure without data, the choices are worked out from an
  // empty list.
  const { data, isPending, isError } = useQuery(peopleQuery(workspaceId));
  const userId = useUserId();
  const isAdmin = useIsWorkspaceAdmin(workspaceId);
  const name = isAdmin ? "Invite people" : "Add people";
  const [text, setText] = useState("");
  // State rather than a ref, because the popup is anchored to this element and needs another
  // render once it exists.
  const [field, setField] = useState<HTMLDivElement | null>(null);
  const count = value.length;
  // Runs when the number of picks changes. It scrolls only if the focus is inside the field, so a
  // change made elsewhere doesn't move the page, and "nearest" leaves a field that is fully in
  // view where it is.
  useEffect(() => {
    const { activeElement } = document;
    // Each name takes room before the text, which would go on below the edge of a dialog.
    if (count > 0 && field?.contains(activeElement)) activeElement?.scrollIntoView({ block: "nearest" });
  }, [field, count]);
  // A ref is enough, since the key handler reads it and nothing drawn depends on it.
  const highlighted = useRef<PickedPerson>(undefined);
  // The hidden hints for a single chip and for the whole group need ids of their own, as the chips
  // and the input each point to one of them.
  const ids = { input: useId(), chip: useId(), chips: useId() };
  const situation = { people: data?.people ?? [], userId, isAdmin, chosen: value, excluded, invited };
  const choices = peopleChoices(text, situation);
  // Loading and failure come first. With no people loaded, the usual sentence would claim that no
  // one matches.
  const emptyText = isPending
    ? "Loading your organization’s people…"
    : isError
      ? "Couldn’t load your organization’s people."
      : noChoiceText(text, situation);

  return (
    <div className="grid min-w-0 grid-cols-[minmax(0,1fr)] gap-1.5">
      <label htmlFor={ids.input} className="text-row-title">
        {name}
      </label>
      <Combobox.Root
        multiple
        autoHighlight
        // Disabled, it would lose the focus.
        readOnly={disabled}
        items={choices}
        filter={null}
        value={value}
        onValueChange={(next) => onChange(next)}
        inputValue={text}
        onInputValueChange={(next, details) => {
          // The list empties the field when it closes. A whole address is picked then, and a part of a name stays.
          if (details.reason === "input-clear" && !details.isItemPress) {
            const typed = choices.find(({ email }) => email.toLowerCase() === text.trim().toLowerCase());
            // Cancelling the change keeps the unfinished text in the field, where the New Space
            // dialog finds it and holds the request back.
            if (!typed) return details.cancel();
            // Chosen colleagues remain among the choices, so typing the address of one again would
            // add a second chip with the same key.
            if (!value.some(({ email }) => email === typed.email)) onChange([...value, typed]);
          }
          // Also reached after a typed address was picked, when the new value is the emptied
          // field.
          return setText(next);
        }}
        onItemHighlighted={(item) => {
          // Becomes undefined when nothing is highlighted, which is what the Enter check below
          // relies on.
          highlighted.current = item;
        }}
        itemToStringLabel={pickedText}
        isItemEqualToValue={(one, other) => one.email === other.email}
      >
        <Combobox.Chips
          ref={setField}
          className={cn(
            "flex min-h-(--control-h) flex-wrap items-center gap-1 rounded-lg bg-field p-1",
            disabled && "opacity-50",
          )}
        >
          {value.map((picked) => (
            <PersonChip key={picked.email} picked={picked} descriptionId={ids.chip} />
          ))}
          <Combobox.Input
            id={ids.input}
            ref={inputRef}
            // While the list is open, all around it is hidden from assistive technology, and its label with it.
            aria-label={name}
            placeholder={value.length > 0 ? "" : isAdmin ? "Name or email" : "Name"}
            aria-describedby={value.length > 0 ? ids.chips : undefined}
            {...fieldHygieneProps}
            onKeyDown={(event) => {
              // Escape closes the dialog, not just the list. Enter must not send the form while a name is half typed.
              if (event.key === "Escape") event.preventBaseUIHandler();
              // Enter with a highlighted choice is left to the combobox, which picks it. With text
              // and no highlight, both the form's submit and the combobox's own handling are
              // stopped. In an empty field Enter passes through.
              if (event.key === "Enter" && text.trim() && !highlighted.current) {
                event.preventDefault();
                event.preventBaseUIHandler();
              }
            }}
            className="h-7 min-w-24 flex-1 bg-transparent px-2 text-sm text-fg pointer-coarse:h-9"
          />
        </Combobox.Chips>
        <p hidden id={ids.chip}>
          Press Backspace or Delete to remove
        </p>
        <p hidden id={ids.chips}>
          {value.length} added. From the start of the field, press Left Arrow to reach them
        </p>
        <Combobox.Portal>
          <Combobox.Positioner anchor={field} sideOffset={4} className={positionerClass}>
            <Combobox.Popup className={cn(popupClass, "w-(--anchor-width) max-h-64")}>
              <Combobox.Empty className="px-2 py-1.5 text-sm wrap-anywhere text-fg-secondary empty:hidden">
                {choices.length === 0 && emptyText}
              </Combobox.Empty>
              <Combobox.List>
                {(item: PickedPerson) => (
                  <Combobox.Item
                    key={item.email}
                    value={item}
                    className={cn(itemClass, "cursor-pointer py-1.5 data-selected:bg-state-selected")}
                  >
                    <PersonChoice picked={item} />
                  </Combobox.Item>
                )}
              </Combobox.List>
              {/* Who goes on with an address as it stands there has read it, too. */}
              {choices.some(isInvited) && <p className="px-2 py-1.5 text-meta">{invitationText}</p>}
            </Combobox.Popup>
          </Combobox.Positioner>
        </Combobox.Portal>
      </Combobox.Root>
      <output className="text-meta empty:hidden">{value.some(isInvited) && invitationText}</output>
    </div>
  );
}

/**
 * Shown in two places: inside the popup while an invitation is on offer, and below the field once
 * one is among the picks.
 */
const invitationText =
  "People you invite by email join your organization, too: they see its shared files and its usage, and can spend its credits.";

/**
 * The missing person record is the whole distinction; picks from the organization carry one even
 * when they were found by address.
 */
function isInvited({ person }: PickedPerson): boolean {
  return person === undefined;
}

function PersonChip({
  picked,
  descriptionId,
}: {
  readonly picked: PickedPerson;
  /**
   * All chips share one hint on how to remove them, which the picker renders once as a hidden
   * paragraph.
   */
  readonly descriptionId: string;
}) {
  // Names the chip, its avatar and its remove button alike: a person's label, or the bare address
  // for an invitation, which gets no avatar.
  const text = pickedText(picked);
  return (
    <Combobox.Chip
      aria-describedby={descriptionId}
      className="flex h-7 max-w-full items-center gap-1.5 rounded-lg bg-fill-strong ps-1 pe-0.5 text-sm focus:bg-inverse focus:text-fg-inverse"
    >
      {picked.person && <Avatar size="xs" name={text} imageId={picked.person.imageId} />}
      <span className="truncate ps-0.5">{text}</span>
      <Combobox.ChipRemove
        aria-label={`Remove ${text}`}
        className="grid size-6 shrink-0 place-items-center rounded-lg opacity-70 hover:opacity-100"
      >
        <CloseIcon size={iconSize.xs} />
      </Combobox.ChipRemove>
    </Combobox.Chip>
  );
}

function PersonChoice({ picked: { email, person } }: { readonly picked: PickedPerson }) {
  // An invitation has no name or picture to show, so it gets an icon and the word "Invite" before
  // the address.
  if (!person)
    return (
      <>
        <span className="grid size-7 place-items-center rounded-full bg-fill">
          <InviteIcon size={iconSize.sm} />
        </span>
        <span className="min-w-0 truncate">Invite {email}</span>
      </>
    );
  // A person without a name is shown by address alone, and the avatar then takes the address as
  // its name.
  return (
    <>
      <Avatar size="sm" name={person.name || email} imageId={person.imageId} />
      <span className="min-w-0">
        {person.name && <span className="block truncate font-medium">{person.name}</span>}
        <span className="block truncate text-meta">{email}</span>
      </span>
    </>
  );
}
