import { createMemoryHistory, RouterProvider } from "@tanstack/react-router";
import { render } from "@testing-library/react";
import { type ComponentType, createElement } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { simulateServices } from "~/pages/api/simulated-services.ts";
import { runMenuCommand } from "~/pages/base/shortcuts/dispatch.ts";
import { playState } from "~/pages/dev/simulator/simulated-state.ts";
import { rememberedView } from "~/pages/threads/tabs/remembered-views.ts";
import "~/pages/ui/styles.css";
import { toast } from "~/pages/ui/toast.tsx";
import { createAppRouter } from "./router.ts";
// What the app loads on its way takes long on a busy machine, and no longer than that should a test wait.
import "./shell/about/menu-dialogs.tsx";
import "./shell/opened-dialog.tsx";
import "./shell/work-shell.tsx";
import "~/pages/conversation/screens/drawn-panel.tsx";
import "~/pages/conversation/screens/home-route.tsx";

type Module = Readonly<Record<string, unknown>>;

const { broken, breakable } = vi.hoisted(() => {
  const names = new Set<string>();
  return {
    broken: names,
    /** The module as it is, but for one piece that fails while its name is among the broken ones. */
    breakable: (name: string) => async (load: () => Promise<unknown>) => {
      const module = (await load()) as Module;
      const Piece = module[name] as ComponentType<object>;
      const Breakable = (props: object) => {
        if (names.has(name)) throw new Error(`${name} is broken.`);
        return createElement(Piece, props);
      };
      return { ...module, [name]: Breakable };
    },
  };
});
vi.mock("./shell/sidebar/sidebar-content.tsx", breakable("SidebarContent"));
vi.mock("./shell/account/account-menu.tsx", breakable("AccountMenu"));
vi.mock("./shell/palette/search-palette.tsx", breakable("SearchPalette"));
vi.mock("./shell/about/menu-dialogs.tsx", breakable("MenuDialogs"));
vi.mock("./shell/about/about-dialog.tsx", breakable("AboutDialog"));
vi.mock("~/pages/settings/bot/bot-card.tsx", breakable("BotCard"));
vi.mock("~/pages/agent-work/asks/questions/question-card.tsx", breakable("QuestionCard"));
vi.mock("~/pages/conversation/composer/composer.tsx", breakable("Composer"));
vi.mock("~/pages/files/workbench/file-tab.tsx", breakable("FileTab"));
vi.mock("~/pages/files/workbench/tab-strip.tsx", breakable("TabStrip"));

afterEach(() => broken.clear());

const field = page.getByRole("textbox", { name: "Instruction for Zumo" });

/** The chat with a question in it, and a file beside it. */
async function openApp(width: number): Promise<void> {
  vi.spyOn(console, "error").mockReturnValue();
  await page.viewport(width, 800);
  const service = playState("question-main");
  simulateServices(() => service);
  const search = new URLSearchParams({ files: '["/a.md"]', file: "/a.md", side: "open" });
  const router = createAppRouter(createMemoryHistory({ initialEntries: [`/?${search.toString()}`] }));
  render(<RouterProvider router={router} />);
}

test("whatever piece of the window fails, the others go on, and it can be tried again", async () => {
  const pieces = ["SidebarContent", "AccountMenu", "QuestionCard", "Composer", "FileTab"];
  for (const name of pieces) broken.add(name);
  await openApp(1440);
  const retries = page.getByRole("button", { name: /^(?:Try again|Something went wrong)/ });
  await expect.poll(() => retries.elements().length).toBe(pieces.length);
  const place = { userId: samplePeople[0].id, workspaceId: sampleWorkspaces[0].id };
  expect(rememberedView(place)).toMatchObject({ files: ["files:", "/a.md"], file: "files:" });

  // Whoever tries again in vain can do so once more.
  const first = retries.first();
  await first.click();
  await expect.element(first).toHaveFocus();
  broken.clear();
  for (const _ of pieces) await retries.first().click();
  expect(retries.elements()).toEqual([]);

  await userEvent.type(field, "Softer");
  broken.add("Composer");
  await userEvent.type(field, "!");
  await expect.element(field).not.toBeInTheDocument();
  broken.clear();
  await retries.click();
  await expect.element(field).toHaveFocus();
  await expect.element(field).toHaveTextContent("Softer!");
});

test("what covers the window and fails is closed, and something else can open", async () => {
  const covers = ["TabStrip", "SearchPalette", "BotCard", "AboutDialog"];
  for (const name of covers) broken.add(name);
  await openApp(700);
  const isTold = async () => {
    const notice = page.getByText(/^Something went wrong/).first();
    await expect.element(notice).toBeVisible();
    toast.close("opened");
    await expect.element(notice).not.toBeInTheDocument();
  };
  await isTold();
  await userEvent.type(field, "Softer");
  await page.viewport(1440, 800);
  await page.getByRole("button", { name: "Search" }).click();
  await isTold();
  await page.getByRole("button", { name: "About Zumo" }).click();
  await isTold();
  runMenuCommand("app.about");
  await isTold();
  broken.add("MenuDialogs");
  runMenuCommand("help.feedback");
  await isTold();
  broken.clear();
  await page.getByRole("button", { name: "Search" }).click();
  await expect.element(page.getByRole("combobox", { name: "Search Zumo" })).toHaveFocus();
});
