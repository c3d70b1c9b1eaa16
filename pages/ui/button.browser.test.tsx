/*
 * Tests buttons in a real browser, since widths, focus, hit areas and tooltips depend on layout
 * and real input. The stylesheet is imported for that reason: without it the measured sizes would
 * mean nothing. Several tests draw a button, measure it, redraw it as pending and compare the same
 * element, while others drive the pointer and keyboard through userEvent or switch on touch
 * through the browser's debugging protocol.
 */
import { render } from "@testing-library/react";
import type { FormEvent } from "react";
import { expect, test, vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { Button, ButtonGroupContext } from "./button.tsx";
import { IconButton } from "./icon-button.tsx";
import { AddIcon } from "./icons.tsx";
import "./styles.css";
import { TooltipProvider } from "./tooltip.tsx";

test("a pending button keeps its width and focus, says it is busy and swallows clicks", async () => {
  const onClick = vi.fn();
  const onSubmit = vi.fn();
  // Disabled goes along with pending, as forms often pass both, to show that pending outranks it.
  const draw = (pending: boolean) => (
    <form onSubmit={onSubmit}>
      <Button type="submit" pending={pending} disabled={pending} onClick={onClick}>
        Save changes
      </Button>
    </form>
  );
  const { getByRole, rerender } = render(draw(false));
  const button = getByRole("button");
  const { width } = button.getBoundingClientRect();
  button.focus();
  rerender(draw(true));

  expect(button.getBoundingClientRect().width).toBe(width);
  // A button that became natively disabled would stop being a place for the focus.
  expect(button).toHaveProperty("disabled", false);
  expect(button.getAttribute("aria-busy")).toBe("true");
  expect(document.activeElement).toBe(button);
  // Enter on a focused submit button makes a click, so this covers the keyboard's way to submit
  // the form as well.
  await userEvent.keyboard("{Enter}");
  await userEvent.click(button);
  expect([onClick.mock.calls.length, onSubmit.mock.calls.length]).toEqual([0, 0]);
});

test("a double click on what starts something is one press", async () => {
  // Without preventDefault the form would really submit and navigate the test page away.
  const onSubmit = vi.fn((event: FormEvent) => event.preventDefault());
  // Here pending is false, not left out: only a button that is given the prop guards against the
  // second press.
  const { getByRole } = render(
    <form onSubmit={onSubmit}>
      <Button type="submit" pending={false}>
        Create key
      </Button>
    </form>,
  );
  await userEvent.dblClick(getByRole("button"));
  expect(onSubmit).toHaveBeenCalledOnce();
});

// The 20 is the start padding of a md button with a leading icon, 12 pixels, plus half of its 16
// pixel icon. Across the page the words are centred, so the place depends on the page's width and
// any number will do.
test.each([
  ["as wide as its words", "", 20],
  ["across the page", "w-full", expect.any(Number)],
])("the spinner takes the place of a leading icon in a button %s", (_, className, place) => {
  const draw = (pending: boolean) => (
    <Button pending={pending} className={className}>
      <AddIcon />
      Add
    </Button>
  );
  const { getByRole, rerender } = render(draw(false));
  const button = getByRole("button");
  // Measured from the button's own left edge, so that a shift of the whole button doesn't count.
  const middle = (selector: string) => {
    const { left, width } = button.querySelector(selector)!.getBoundingClientRect();
    return left - button.getBoundingClientRect().left + width / 2;
  };
  const icon = middle(".lucide");
  expect(icon).toEqual(place);
  rerender(draw(true));
  expect(middle(".spinner")).toBe(icon);
  // The icon is still in the document but isn't displayed, and an element without a box has no
  // client rects.
  expect(button.querySelector(".lucide")!.getClientRects()).toHaveLength(0);
});

test("a group makes its buttons round, except where words wrap or the button says otherwise", () => {
  const { getAllByRole } = render(
    <ButtonGroupContext value>
      <Button>Round</Button>
      <Button size="multiline">Wraps</Button>
      <Button variant="link">Link</Button>
      <Button round={false}>Square</Button>
    </ButtonGroupContext>,
  );
  // Fully round ends compute to an enormous radius and the other corners to a few pixels, so 1000
  // tells them apart.
  const corners = getAllByRole("button").map((button) => parseFloat(getComputedStyle(button).borderRadius));
  expect(corners.map((corner) => corner > 1000)).toEqual([true, false, false, false]);
});

test("one tooltip serves every trigger, by pointer and by keyboard, and lets Escape through", async () => {
  const onKeyDown = vi.fn();
  const { findByText, getByRole, queryByText } = render(
    <TooltipProvider>
      {/* oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- stands for a dialog */}
      <div onKeyDown={onKeyDown}>
        <IconButton label="Expand" shortcut="viewer.expand">
          <AddIcon />
        </IconButton>
        <IconButton label="Not now" disabled>
          <AddIcon />
        </IconButton>
      </div>
    </TooltipProvider>,
  );
  expect(getByRole("button", { name: "Expand" }).getAttribute("aria-keyshortcuts")).toBeTruthy();
  await userEvent.hover(getByRole("button", { name: "Expand" }));
  await findByText("Expand");
  // Goes straight from one trigger to the next: the second text has to replace the first, not join
  // it.
  await userEvent.hover(getByRole("button", { name: "Not now" }));
  await findByText("Not now");
  expect(queryByText("Expand")).toBeNull();

  await userEvent.unhover(getByRole("button", { name: "Not now" }));
  await userEvent.tab();
  await userEvent.tab();
  // The second Tab reaches a button that is disabled, which must still take the focus for its
  // tooltip to be read.
  expect(document.activeElement?.ariaLabel).toBe("Not now");
  await findByText("Not now");
  // The Tab presses bubbled to the div too; they are cleared so that only Escape is counted.
  onKeyDown.mockClear();
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(queryByText("Not now")).toBeNull());
  expect(onKeyDown).toHaveBeenCalledTimes(1);
});

test.each([true, false])(
  "commands work on while an icon button has the focus, disabled: %s",
  async (disabled) => {
    const commands = { "settings.leave": vi.fn(), "app.search": vi.fn() };
    // Registers one command in each of two scopes, so that both are live while the icon button has
    // the focus.
    function Page() {
      useShortcuts("settings", undefined, { "settings.leave": commands["settings.leave"] });
      useShortcuts("app", undefined, { "app.search": commands["app.search"] });
      return (
        <IconButton label="Back" disabled={disabled}>
          <AddIcon />
        </IconButton>
      );
    }
    const { findByText, queryByText } = render(<Page />, { wrapper: TooltipProvider });
    await userEvent.tab();
    await findByText("Back");
    // Escape has two jobs here, closing the tooltip and running settings.leave; neither may use it
    // up.
    await userEvent.keyboard("{Escape}{ControlOrMeta>}k{/ControlOrMeta}");
    expect(commands["settings.leave"]).toHaveBeenCalledTimes(1);
    expect(commands["app.search"]).toHaveBeenCalledTimes(1);
    await vi.waitFor(() => expect(queryByText("Back")).toBeNull());
  },
);

test("a finger gets 44 pixels, whatever the button looks like", async () => {
  const session = cdp();
  await session.send("Emulation.setTouchEmulationEnabled", { enabled: true });
  try {
    // Makes sure that the emulation took hold, as the larger hit areas apply only to coarse
    // pointers.
    expect(matchMedia("(pointer: coarse)").matches).toBe(true);
    // The wide gaps keep the enlarged hit areas of neighbours from overlapping.
    const { getAllByRole } = render(
      <div className="grid justify-items-center gap-16 p-16">
        {(["2xs", "xs", "sm", "row", "md", "lg"] as const).flatMap((size) => [
          <Button key={size} size={size}>
            Some words
          </Button>,
          <Button key={`${size} round`} size={size} iconOnly round aria-label="Add">
            <AddIcon />
          </Button>,
        ])}
      </div>,
    );
    for (const button of getAllByRole("button")) {
      // elementFromPoint finds nothing outside the viewport.
      button.scrollIntoView({ block: "center" });
      const { left, width, top, height } = button.getBoundingClientRect();
      const [x, y] = [left + width / 2, top + height / 2];
      // Half of 44 is 22, so points 21.5 above and below the middle lie just inside the target. A
      // button drawn 20 pixels high passes only if its hit area reaches beyond its look.
      for (const offset of [-21.5, 21.5])
        expect(document.elementFromPoint(x, y + offset)?.closest("button")).toBe(button);
    }
  } finally {
    // The emulation belongs to the browser session, so it's switched off even when an expectation
    // fails.
    await session.send("Emulation.setTouchEmulationEnabled", { enabled: false });
  }
});
