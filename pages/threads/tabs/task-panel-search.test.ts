/*
 * Sends each panel state through the address and back, so that opening a page shows what survives
 * the trip. Every step starts from the `search` and `kept` the previous one left, so the order of
 * the expectations matters.
 */
import { expect, test } from "vitest";
import { changePanel, emptyPanel, type PanelState, tabKey } from "./side-panel.ts";
import { taskPanelOf, type TaskPanelSearch, taskSearchOf } from "./task-panel-search.ts";

const made = { taskId: "task", hasResults: true };

test("a task's page has room for one page, which is the one opened last", () => {
  let search: TaskPanelSearch = {};
  let kept: PanelState = emptyPanel;
  const shownAfter = (sessionId: string, path: string): string | undefined => {
    const tab = { kind: "page", sessionId, path } as const;
    kept = changePanel(taskPanelOf(search, kept, made), { type: "open", tab }, () => false);
    search = taskSearchOf(kept, search, made);
    const { active } = taskPanelOf(search, kept, made);
    return active && tabKey(active);
  };
  expect(shownAfter("task", "ui/menu.html")).toBe("ui:task:ui/menu.html");
  // The address holds only the path; `chat` can come only from the tab in `kept`.
  expect(shownAfter("chat", "ui/menu.html")).toBe("ui:chat:ui/menu.html");
  expect(shownAfter("task", "ui/other.html")).toBe("ui:task:ui/other.html");
});
