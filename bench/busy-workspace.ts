/*
 * Times two things in two running apps, one filled with 2,000 sessions and one with 20: a reload
 * until the sidebar has a link, and a walk by keys through the palette. Each is compared with its
 * own floor, and the pair with the larger ratio is reported, so the one limit covers both. The
 * clock is read inside the page, which leaves out the way between this process and the browser.
 */
import { launch, type Launched } from "~/e2e/launch.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 8;
const person = samplePeople[1].email;

export default {
  name: "2,000 tasks in the workspace: the slower of opening the app and getting about in it",
  floor: "the same with 20",
  most: 1.2,
  measure: async () => {
    const [busy, quiet] = [await workspaceWith(2000), await workspaceWith(20)];
    try {
      const compare = (time: (zumo: Launched) => Promise<number>) =>
        leastInTurns(
          runs,
          () => time(busy),
          () => time(quiet),
        );
      const opening = await compare(open);
      const moving = await compare(getAbout);
      // Ratios decide, not milliseconds: 300 over a floor of 280 is 1.07 and 60 over 40 is 1.5, so
      // the second is returned though it is shorter.
      return opening.ms / opening.floorMs > moving.ms / moving.floorMs ? opening : moving;
    } finally {
      await busy.close();
      await quiet.close();
    }
  },
} satisfies Benchmark;

async function workspaceWith(sessions: number): Promise<Launched> {
  const zumo = await launch({ signedInAs: person });
  await zumo.page.getByRole("link", { name: /^Kiln & Co/ }).waitFor();
  const body = JSON.stringify({ email: person, sessions });
  await fetch(`${zumo.cloud.origin}/dev/sessions`, { method: "POST", body });
  return zumo;
}

/** From the start of the page to the whole sidebar. */
async function open(zumo: Launched): Promise<number> {
  await zumo.reload();
  return zumo.page.evaluate(async () => {
    // Looks once per frame, so a time can be up to a frame too long, in both apps alike.
    while (!document.querySelector('nav[aria-label="Spaces"] a'))
      await new Promise((resolve) => requestAnimationFrame(resolve));
    // Counts from the start of this document's own navigation, so no earlier moment has to be
    // noted.
    return performance.now();
  });
}

/** Through the palette into a Space and back to the bot, by keys. */
function getAbout({ page }: Launched): Promise<number> {
  return page.evaluate(async () => {
    const until = async (isDone: () => boolean): Promise<void> => {
      while (!isDone()) await new Promise((resolve) => requestAnimationFrame(resolve));
    };
    const press = (target: EventTarget, key: string, code: string, metaKey = false) =>
      target.dispatchEvent(
        new KeyboardEvent("keydown", { key, code, metaKey, bubbles: true, cancelable: true }),
      );
    const field = () => document.querySelector<HTMLInputElement>('[aria-label="Search Zumo"]');
    const start = performance.now();
    press(document.body, "k", "KeyK", true);
    await until(() => !!field());
    // The field's own setter, past the one that React watches.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")!.set!.call(field(), "kiln");
    field()!.dispatchEvent(new Event("input", { bubbles: true }));
    // Enter must not reach a list that is still unfiltered. The text therefore has to match
    // exactly one option in both apps, or this wait doesn't end.
    await until(() => document.querySelectorAll('[role="option"]').length === 1);
    press(field()!, "Enter", "Enter");
    // The next shortcut waits until the address names the Space and the palette's field is gone.
    await until(() => location.search.includes("space=") && !field());
    press(document.body, "1", "Digit1", true);
    await until(() => !location.search.includes("space="));
    return performance.now() - start;
  });
}
