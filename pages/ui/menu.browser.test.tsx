import { render } from "@testing-library/react";
import { useState } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { keepHeldKeysInPlace } from "./held-keys.ts";
import { AddIcon } from "./icons.tsx";
import { Menu, MenuContent, MenuItem, MenuSubmenu, MenuTrigger } from "./menu.tsx";
import { SegmentedControl } from "./segmented.tsx";
import { Select } from "./select.tsx";
import "./styles.css";

test("a menu and its submenu work by keyboard, inside the element they were given", async () => {
  const onDate = vi.fn();
  const container = document.body.appendChild(document.createElement("div"));
  const { findByRole, getByRole, queryByRole } = render(
    <Menu>
      <MenuTrigger>View</MenuTrigger>
      <MenuContent container={container} aria-label="View">
        <MenuItem>Rename</MenuItem>
        <MenuSubmenu icon={AddIcon} label="Sort by" value="Name">
          <MenuItem onClick={onDate}>Date</MenuItem>
        </MenuSubmenu>
      </MenuContent>
    </Menu>,
  );
  await userEvent.tab();
  await userEvent.keyboard("{Enter}");
  await findByRole("menu", { name: "View" });
  await userEvent.keyboard("{ArrowDown}{ArrowRight}");
  const date = await findByRole("menuitem", { name: "Date" });
  expect(container.contains(date)).toBe(true);
  await vi.waitFor(() => expect(document.activeElement).toBe(date));
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(queryByRole("menu")).toBeNull());
  expect(onDate).toHaveBeenCalledTimes(1);
  expect(document.activeElement).toBe(getByRole("button", { name: "View" }));
  container.remove();
});

test("a long word breaks at the edge of the menu", async () => {
  const { findByRole } = render(
    <Menu open>
      <MenuTrigger>View</MenuTrigger>
      <MenuContent>
        <MenuItem>{"Storyboard_".repeat(12)}</MenuItem>
      </MenuContent>
    </Menu>,
  );
  const { scrollWidth, clientWidth } = await findByRole("menu");
  expect(scrollWidth).toBe(clientWidth);
});

test("a key held too long chooses once", async () => {
  onTestFinished(keepHeldKeysInPlace());
  const onRename = vi.fn();
  const { findByRole, getByRole, queryByRole } = render(
    <Menu>
      <MenuTrigger>View</MenuTrigger>
      <MenuContent>
        <MenuItem onClick={onRename}>Rename</MenuItem>
      </MenuContent>
    </Menu>,
  );
  const trigger = getByRole("button", { name: "View" });
  for (const key of [" ", "Enter"]) {
    trigger.focus();
    await userEvent.keyboard("{Enter}");
    const item = await findByRole("menuitem");
    await vi.waitFor(() => expect(document.activeElement).toBe(item));
    await userEvent.keyboard(`{${key}>60}{/${key}}`);
    await vi.waitFor(() => expect(document.activeElement).toBe(trigger));
    await vi.waitFor(() => expect(queryByRole("menu")).toBeNull());
  }
  expect(onRename).toHaveBeenCalledTimes(2);
});

test("a select shows its value's label and reports the new one", async () => {
  const onValueChange = vi.fn();
  const items = [
    { value: "viewer", label: "Viewer" },
    { value: "editor", label: "Editor" },
  ];
  const { findByRole, getByRole } = render(
    <Select aria-label="Role" items={items} placeholder="Choose" onValueChange={onValueChange} />,
  );
  const trigger = getByRole("combobox", { name: "Role" });
  expect(trigger.textContent).toBe("Choose");
  trigger.focus();
  await userEvent.keyboard("{Enter}");
  await userEvent.click(await findByRole("option", { name: "Editor" }));
  await vi.waitFor(() => expect(trigger.textContent).toBe("Editor"));
  expect(onValueChange).toHaveBeenCalledExactlyOnceWith("editor");
});

test("the mark of a segmented control follows the choice and its width", async () => {
  const onValueChange = vi.fn();
  function Control({ members }: { readonly members: string }) {
    const [value, setValue] = useState("members");
    const change = (next: string) => {
      onValueChange(next);
      setValue(next);
    };
    const items = [
      { value: "members", label: members },
      { value: "invitations", label: "Invitations" },
    ];
    return <SegmentedControl aria-label="People" value={value} onValueChange={change} items={items} />;
  }
  const { container, getByRole, rerender } = render(<Control members="Members" />);
  const expectMarkOn = (name: string) =>
    vi.waitFor(() => {
      const mark = container.querySelector("[aria-hidden]")!.getBoundingClientRect();
      const item = getByRole("button", { name }).getBoundingClientRect();
      expect(Math.abs(mark.left - item.left)).toBeLessThan(1);
      expect(Math.abs(mark.width - item.width)).toBeLessThan(1);
    });
  await userEvent.click(getByRole("button", { name: "Members" }));
  expect(onValueChange).not.toHaveBeenCalled();
  rerender(<Control members="Members 1,204" />);
  await expectMarkOn("Members 1,204");
  await userEvent.click(getByRole("button", { name: "Invitations" }));
  await expectMarkOn("Invitations");
});

test("a group of choices is entered by keyboard at the chosen one, also after a look at the others", async () => {
  const items = ["System", "Light", "Dark", "Dim"].map((label) => ({ value: label, label }));
  const { getByRole } = render(
    <>
      <button type="button">Before</button>
      <SegmentedControl aria-label="Theme" value="Dark" onValueChange={vi.fn()} items={items} />
      <button type="button">After</button>
    </>,
  );
  const goesTo = async (keys: string, name: string) => {
    await userEvent.keyboard(keys);
    expect(document.activeElement).toBe(getByRole("button", { name }));
  };
  getByRole("button", { name: "Before" }).focus();
  await goesTo("{Tab}", "Dark");
  await goesTo("{ArrowLeft}{ArrowLeft}", "System");
  await goesTo("{Tab}", "After");
  await goesTo("{Shift>}{Tab}{/Shift}", "Dark");
  await goesTo("{ArrowRight}", "Dim");
  await goesTo("{Shift>}{Tab}{/Shift}", "Before");
});
