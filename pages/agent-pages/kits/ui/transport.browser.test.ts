import { expect, test } from "vitest";
import film from "~/packages/samples/files/first-look.mp4?url";
import { openKitPage } from "../testing/kit-page.ts";

test("a bar plays, seeks and mutes its recording, and leads to the notes on it", async () => {
  const { kit, document, part } = await openKitPage('<video muted></video><div id="bar"></div>');
  const video = part("video") as HTMLVideoElement;
  const player = kit.transport(part("#bar"), video);
  player.setMarks([{ at: 1, state: "sent" }, { at: 2 }]);
  expect(document.querySelectorAll(".zk-scrub-mark")).toHaveLength(0);
  video.src = URL.createObjectURL(await (await fetch(film)).blob());
  await expect.poll(() => document.querySelectorAll(".zk-scrub-mark").length).toBe(2);
  const second = part(".zk-scrub-mark:last-child");
  expect(Number.parseFloat(second.style.left)).toBeCloseTo((2 / video.duration) * 100, 2);

  second.click();
  await expect.poll(() => second.getAttribute("aria-current")).toBe("true");
  expect(part(".zk-time b").textContent).toBe("0:02");
  part("[data-act=sound]").click();
  expect(video.muted).toBe(false);
  part("[data-act=sound]").click();
  part("[data-act=play]").click();
  await expect.poll(() => part("[data-act=play]").getAttribute("aria-label")).toBe("Pause");

  player.attach(null);
  expect(part("[data-act=play]").getAttribute("aria-label")).toBe("Play");
  expect(document.querySelectorAll(".zk-scrub-mark")).toHaveLength(0);
});
