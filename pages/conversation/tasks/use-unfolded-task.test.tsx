/*
 * Checks when `useUnfoldedTask` scrolls, by toggling a task's line and by changing `taskId` alone.
 */
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useUnfoldedTask } from "./use-unfolded-task.ts";

test("a task comes into view when a link unfolds it, and stays put when its own line does", () => {
  const list = { current: document.createElement("div") };
  list.current.innerHTML = `<div data-task="posters" data-unfolded></div>`;
  const scroll = vi.spyOn(list.current.firstElementChild!, "scrollIntoView").mockReturnValue();
  const hook = renderHook(
    ({ taskId }) =>
      useUnfoldedTask({
        taskId,
        list,
        onUnfold: () => {},
        ready: true,
        loadEarlier: undefined,
        stay: () => {},
      }),
    { initialProps: { taskId: "" } },
  );
  // The address, which holds what is unfolded, changes some renders after the press.
  const press = (open: boolean) => {
    hook.result.current.toggle("posters", "line", open);
    // The first render still has the old `taskId` and the second has the new one, so the hook must
    // remember the press across a render that changes nothing.
    hook.rerender({ taskId: open ? "" : "posters" });
    hook.rerender({ taskId: open ? "posters" : "" });
  };
  press(true);
  press(false);
  expect(scroll).not.toHaveBeenCalled();
  // No toggle comes before this change, so it counts as a link and scrolls once.
  hook.rerender({ taskId: "posters" });
  expect(scroll).toHaveBeenCalledOnce();
  press(false);
  expect(scroll).toHaveBeenCalledOnce();
});
