/*
 * Checks in a real DOM that scripted gallery cards reach the moment they are named for, and that a
 * script waits for late answers and is not played twice. The helper draws one entry inside the
 * providers that its card needs. The driver acts after the drawing, so the tests wait for a result
 * before they look at the rest.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { render } from "@testing-library/react";
import { useEffect, useState } from "react";
import { expect, test, vi } from "vitest";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { chatCardGallery } from "./gallery.tsx";
import { ScriptedAnswerDriver } from "./scripted-answer-driver.tsx";

function show(name: string): HTMLElement {
  // The name has to match an entry to the letter. A wrong one gives undefined, and the test fails
  // at entry.render.
  const entry = chatCardGallery.find((one) => one.name === name)!;
  // A new query client for each call keeps cached data of one test out of the next.
  return render(
    <QueryClientProvider client={new AppQueryClient()}>
      <TooltipProvider>
        <RepositoryScope repository={{ state: "known", id: "files" }}>{entry.render()}</RepositoryScope>
      </TooltipProvider>
    </QueryClientProvider>,
  ).container;
}

test("an entry with picks holds them and what was typed, and sends nothing", async () => {
  const card = show("Several picks, field open");
  // Looked up anew on each call, because the field is not there before the script opens it.
  const field = () => card.querySelector("[contenteditable]");
  // Typing is the last step of the script, so once the text is there the picks are done as well.
  await vi.waitFor(() => expect(field()?.textContent).toBe("Square crops too"));
  const picked = [...card.querySelectorAll("[data-answer]")].map((one) => one.getAttribute("aria-checked"));
  // The script picks answers 0 and 2, so the first and the third are checked.
  expect(picked).toEqual(["true", "false", "true", "false"]);
  // contains is also true for the node itself, so the focus may sit on the field or inside it.
  expect(field()?.contains(document.activeElement)).toBe(true);
});

test("an entry that is pointed at marks an answer, and in its second card the field", async () => {
  const card = show("Options, pointed at");
  await vi.waitFor(() => expect(card.querySelectorAll("[data-hover]")).toHaveLength(2));
  // The entry draws two cards with one mark each. They come in document order, so the answer of
  // the first card is followed by the field of the second.
  const [answer, field] = card.querySelectorAll("[data-hover]");
  expect(answer?.textContent).toContain("People who don’t yet");
  expect(field).toHaveClass("work-ask-other");
});

test("a card whose answers come late is driven once they are there", async () => {
  const pressed = vi.fn();
  function LateCard() {
    // Draws nothing for 100 ms, so the driver finds no answer when it starts.
    const [isReady, setReady] = useState(false);
    useEffect(() => {
      const timer = setTimeout(() => setReady(true), 100);
      return () => clearTimeout(timer);
    }, []);
    return isReady && <button type="button" data-answer="" onClick={pressed} />;
  }
  const steps = [{ act: "pick", answer: 0 }] as const;
  const { rerender } = render(
    <ScriptedAnswerDriver steps={steps}>
      <LateCard />
    </ScriptedAnswerDriver>,
  );
  await vi.waitFor(() => expect(pressed).toHaveBeenCalledOnce());
  // The new list is another array and one step longer, which would press the button again if the
  // driver took it up after its run.
  rerender(
    <ScriptedAnswerDriver steps={[...steps, ...steps]}>
      <LateCard />
    </ScriptedAnswerDriver>,
  );
  // That nothing happens can't be waited for with waitFor, which would pass at once. A fixed 200
  // ms gives a second press the time to show.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(pressed).toHaveBeenCalledOnce();
});
