/*
 * Checks in a real browser what depends on layout and focus: where the keyboard goes while a
 * dialog is open and after it closes, how it sits in wide and narrow windows, and which presses
 * beside it close it. Most waits are there because closing, focus and layout settle after the
 * action that caused them. Sizes are worked out from the window set before each test.
 */
import { render } from "@testing-library/react";
import { useRef, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Button } from "./button.tsx";
import { Dialog, DialogFooter } from "./dialog.tsx";
import { ErrorNotice } from "./error-notice.tsx";
import { useLostFocus } from "./focus/lost-focus.ts";
import { Input } from "./input.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "./menu.tsx";
import "./styles.css";
import { TooltipProvider } from "./tooltip.tsx";

// One test narrows the window, so the size is set again each time; the pixel values below rely on
// it.
beforeEach(() => page.viewport(1000, 800));

/**
 * More lines make the content taller than the window, to show what happens to the buttons then.
 */
function Opener({ startsOpen = false, lines = 1 }) {
  const [open, setOpen] = useState(startsOpen);
  return (
    <TooltipProvider>
      <Button onClick={() => setOpen(true)}>Rename</Button>
      <Dialog open={open} onOpenChange={setOpen} title="Rename file" description="Everywhere it is used.">
        <input aria-label="Name" />
        {Array.from({ length: lines }, (_, line) => (
          <p key={line}>Line</p>
        ))}
        <DialogFooter>
          <Button variant="secondary">Cancel</Button>
          <Button>Save</Button>
        </DialogFooter>
      </Dialog>
    </TooltipProvider>
  );
}

test("the keyboard stays in the dialog and returns to where it was", async () => {
  const { findByRole, getByRole, queryByRole } = render(<Opener />);
  await userEvent.tab();
  await userEvent.keyboard("{Enter}");
  const dialog = await findByRole("dialog", { name: "Rename file", description: "Everywhere it is used." });
  // Six presses are twice the three controls passed in, enough to carry the focus past the last of
  // them.
  for (let press = 0; press < 6; press++) {
    await userEvent.tab();
    expect(dialog.contains(document.activeElement)).toBe(true);
  }
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(queryByRole("dialog")).toBeNull());
  expect(document.activeElement).toBe(getByRole("button", { name: "Rename" }));
});

test("a failure's button has the ends of the dialog's own", async () => {
  const { findByRole } = render(
    <Dialog open onOpenChange={() => undefined} title="Rename file">
      <ErrorNotice variant="banner" retry={() => undefined} />
      <Button>Save</Button>
    </Dialog>,
  );
  const roundness = async (name: string) =>
    getComputedStyle(await findByRole("button", { name })).borderRadius;
  expect(await roundness("Try again")).toBe(await roundness("Save"));
});

test("what is gone doesn’t have the focus again, nor does what had it before; the part around hears of it", async () => {
  const onLost = vi.fn();
  const Files = () => {
    const part = useRef<HTMLElement>(null);
    const [isAsked, setAsked] = useState(false);
    const [names, setNames] = useState(["Cup", "Bowl"]);
    useLostFocus(part, onLost);
    return (
      <TooltipProvider>
        <button>Account</button>
        <section ref={part}>
          {names.map((name) => (
            <Menu key={name}>
              <MenuTrigger>{name}</MenuTrigger>
              <MenuContent>
                <MenuItem onClick={() => setAsked(true)}>Delete</MenuItem>
              </MenuContent>
            </Menu>
          ))}
        </section>
        <Dialog open={isAsked} onOpenChange={setAsked} title="Delete it?">
          <button
            onClick={() => {
              // Both updates land in one render, so the dialog closes just as the button that led
              // to it disappears.
              setAsked(false);
              setNames(["Bowl"]);
            }}
          >
            Yes
          </button>
        </Dialog>
      </TooltipProvider>
    );
  };
  const { findByRole, getByRole, queryByRole } = render(<Files />);
  const ask = async (): Promise<void> => {
    // Account gets the focus first so that there is an earlier holder, to which the focus must not
    // fall back when Cup is gone.
    getByRole("button", { name: "Account" }).focus();
    getByRole("button", { name: "Cup" }).focus();
    await userEvent.keyboard("{Enter}");
    (await findByRole("menuitem", { name: "Delete" })).click();
    await findByRole("dialog");
    // Escape would otherwise go to the menu that is still closing instead of the dialog.
    await vi.waitFor(() => expect(queryByRole("menu")).toBeNull());
  };
  await ask();
  await userEvent.keyboard("{Escape}");
  // Cup still exists after a cancel, so the focus returns to its trigger and the part around has
  // nothing to hear.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("Cup"));
  expect(onLost).not.toHaveBeenCalled();

  await ask();
  getByRole("button", { name: "Yes" }).click();
  await vi.waitFor(() => expect(onLost).toHaveBeenCalledOnce());
  // Neither Account nor Bowl takes over; where the focus goes next is left to whoever listens to
  // onLost.
  expect(document.activeElement).toBe(document.body);
});

test("a field that couldn’t be saved has the focus again", async () => {
  const Form = ({ isSaving }: { readonly isSaving: boolean }) => (
    <TooltipProvider>
      <Dialog open onOpenChange={() => {}} title="Rename">
        <Input aria-label="Name" disabled={isSaving} />
        <Input aria-label="Purpose" disabled={isSaving} />
      </Dialog>
    </TooltipProvider>
  );
  const { findByRole, rerender } = render(<Form isSaving={false} />);
  // The second field is chosen so that merely focusing the first one in the dialog would not pass.
  const field = await findByRole("textbox", { name: "Purpose" });
  field.focus();
  rerender(<Form isSaving />);
  // A disabled field can't keep the focus, so the browser lets it fall to the body while saving.
  await vi.waitFor(() => expect(document.activeElement).toBe(document.body));
  rerender(<Form isSaving={false} />);
  expect(document.activeElement).toBe(field);
});

test("it floats in a wide window and is a sheet in a narrow one, its buttons always in reach", async () => {
  const { findByRole, getByRole } = render(<Opener startsOpen lines={100} />);
  const dialog = await findByRole("dialog");
  const box = () => dialog.getBoundingClientRect();
  // The window is 800px high, and 16px stay free above and below: 800 - 2 × 16 = 768. The hundred
  // lines don't fit, so the dialog is at its full height.
  await vi.waitFor(() => expect([box().width, box().height, box().top]).toEqual([448, 768, 16]));
  const save = () => getByRole("button", { name: "Save" }).getBoundingClientRect();
  // Save sits 24px above the bottom edge although the content overflows, so the buttons don't
  // scroll away with it.
  expect(box().bottom - save().bottom).toBe(24);

  // 639px is one pixel below Tailwind's sm breakpoint of 640px. The sheet touches both sides and
  // the bottom, and its height of 768 leaves 32px free at the top.
  await page.viewport(639, 800);
  await vi.waitFor(() =>
    expect([box().left, box().width, box().bottom, box().height]).toEqual([0, 639, 800, 768]),
  );
  // The button fills the sheet less 24px on each side: 639 - 48 = 591. Save also stands above
  // Cancel here, though it comes after it in the markup.
  expect(save().width).toBe(639 - 48);
  expect(save().top).toBeLessThan(getByRole("button", { name: "Cancel" }).getBoundingClientRect().top);
});

test("the field that one goes to comes out from under the buttons", async () => {
  const { findByRole, getAllByRole, getByRole } = render(
    <TooltipProvider>
      <Dialog open onOpenChange={() => {}} title="Addresses">
        {Array.from({ length: 40 }, (_, index) => (
          <Input key={index} aria-label={`Address ${index + 1}`} />
        ))}
        <DialogFooter>
          <Button>Add</Button>
        </DialogFooter>
      </Dialog>
    </TooltipProvider>,
  );
  await findByRole("dialog");
  const footer = getByRole("button", { name: "Add" }).closest("footer")!;
  // These are the fields 11 to 20 of 40. Focusing one makes the browser scroll it into view, and
  // that scroll has to stop short of the footer or the field would end up behind it.
  for (const field of getAllByRole("textbox").slice(10, 20)) {
    field.focus();
    expect(field.getBoundingClientRect().bottom).toBeLessThanOrEqual(footer.getBoundingClientRect().top);
  }
});

test("a press beside a question over another dialog closes only the question", async () => {
  const Details = () => {
    const [isOpen, setOpen] = useState(true);
    const [isAsking, setAsking] = useState(true);
    return (
      <TooltipProvider>
        <Dialog open={isOpen} onOpenChange={setOpen} title="Skill" size="lg">
          <Dialog open={isAsking} onOpenChange={setAsking} title="Delete it?" size="sm" />
        </Dialog>
      </TooltipProvider>
    );
  };
  const { findByRole, queryByRole } = render(<Details />);
  await findByRole("dialog", { name: "Delete it?" });
  // There lies the dialog below, which must not take the press.
  const beside = document.elementFromPoint(200, 400)!;
  expect(beside.className).toContain("dialog-backdrop");
  // The position counts from the corner of the element pressed, so it matches the window's
  // coordinates as long as the backdrop fills the window.
  await userEvent.click(beside, { position: { x: 200, y: 400 } });
  await vi.waitFor(() => expect(queryByRole("dialog", { name: "Delete it?" })).toBeNull());
  await findByRole("dialog", { name: "Skill" });
});

test("what a slip of the hand would lose stays open", async () => {
  const onOpenChange = vi.fn();
  const { findByRole } = render(
    <TooltipProvider>
      <Dialog open closesBeside={false} onOpenChange={onOpenChange} title="New key" />
    </TooltipProvider>,
  );
  await findByRole("dialog");
  // The point near the corner is well clear of the dialog in the middle, so the press lands on the
  // backdrop.
  await userEvent.click(document.querySelector(".dialog-backdrop")!, { position: { x: 20, y: 20 } });
  expect(onOpenChange).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  // Escape still asks to close. Counting exactly one call also shows that the press before it
  // reported nothing late.
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});
