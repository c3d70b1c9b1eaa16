import { expect, type Page } from "@playwright/test";
import { cutStreams } from "./cut-streams.ts";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";

test("answers, pages that open and questions are read out in their order", async () => {
  const { page, log } = await openChat();
  const heard = await listen(page);
  await say(page, "Good morning");
  await expect.poll(heard).toHaveLength(3);

  await page.getByRole("button", { name: "Account menu" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await expect.poll(heard).toHaveLength(4);
  await page.getByRole("link", { name: "Back to app" }).click();
  await expect(log).toContainText("Good morning");
  await expect(log).toHaveAttribute("aria-live", "polite");
  await say(page, "Ask me with pictures");
  await expect(page.getByRole("button", { name: "Skip this question" })).toBeEnabled();
  await expect
    .poll(heard)
    .toEqual([
      "Thinking it through",
      expect.stringMatching(/^Zumo Hello, good to meet you/),
      expect.stringMatching(/^Write a script/),
      "Account",
      "Zumo",
      "Thinking it through",
      "Zumo I drew two directions.",
      "Zumo needs you",
    ]);
});

test("an answer is read out once, and neither what one has written oneself nor what was there before", async () => {
  const { page, log, reload } = await openChat();
  await say(page, "Thank you");
  await expect(log.getByRole("group", { name: "You" }).last()).toContainText("Thank you");
  await reload();
  await expect(log.getByRole("group", { name: "You" }).last()).toContainText("Thank you");
  const heard = await listen(page);
  await expect(log).toHaveAttribute("aria-live", "polite");
  await say(page, "Hello");
  await expect(page.getByRole("list", { name: "Suggested replies" })).toBeVisible();
  expect((await heard()).filter((text) => text.includes("good to meet you"))).toHaveLength(1);

  await page.getByRole("complementary").getByRole("link", { name: "Kiln & Co" }).click();
  await expect(log).toHaveAttribute("aria-live", "polite");
  await say(page, "Good evening");
  await expect(page.getByRole("list", { name: "Suggested replies" })).toBeVisible();
  expect((await heard()).filter((text) => /Thank you$|Hello$|Good evening$/.test(text))).toEqual([]);
});

test("of a long run, the agent's words and what it waits for are read out, and not its every step", async () => {
  const { page, log, cloud } = await openChat();
  const heard = await listen(page);
  const { heldAt } = cloud.cloud;
  heldAt.add("rendered 4 of 96 frames");
  await say(page, "Render a preview of the film");
  await expect(log).toContainText("Waiting for tasks to finish.");
  await expect(log).toContainText("96 frames");
  heldAt.clear();
  await expect(log).toContainText("the second went through.");
  expect((await heard()).slice(0, 4)).toEqual([
    "Thinking it through",
    expect.stringMatching(/^Zumo I’ll render a preview/),
    "Waiting for tasks to finish.",
    expect.stringMatching(/^Zumo The preview is ready/),
  ]);
});

test("a connection that breaks is read out", async () => {
  const { page, cloud } = await openChat();
  const heard = await listen(page);
  cloud.setFaults({ "*": { cut: true } });
  await cutStreams(cloud.origin);
  await expect.poll(heard).toEqual(["Reconnecting…"]);
});

/** Notes what a screen reader says by itself from now on. */
async function listen(page: Page): Promise<() => Promise<readonly string[]>> {
  const heard = await page.evaluateHandle(() => {
    const heardSoFar: string[] = [];
    const isSilent = (element: Element): boolean =>
      element.closest("[aria-live], [role=log], [role=alert], [role=status]")?.matches("[aria-live=off]") !==
        false || element.closest("[aria-busy=true], [aria-hidden=true], [inert], [hidden]") !== null;
    const wordsOf = (node: Node): string => {
      if (node instanceof Text) return node.data;
      if (!(node instanceof Element) || isSilent(node)) return "";
      const name = node.matches("[role=group]") ? node.ariaLabel : "";
      return [name, ...[...node.childNodes].map(wordsOf)].join(" ");
    };
    new MutationObserver((changes) => {
      // What only moves is taken out and put in again.
      const moved = new Set(changes.flatMap(({ removedNodes }) => [...removedNodes]));
      for (const { target, addedNodes } of changes) {
        if (!(target instanceof Element) || isSilent(target)) continue;
        const words = [...addedNodes]
          .filter((node) => !moved.has(node))
          .map(wordsOf)
          .join(" ")
          .replaceAll(/\s+/g, " ")
          .trim();
        if (words) heardSoFar.push(words);
      }
    }).observe(document.body, { childList: true, subtree: true });
    return heardSoFar;
  });
  return () => heard.jsonValue();
}
