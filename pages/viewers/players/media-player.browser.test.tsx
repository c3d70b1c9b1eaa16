import "~/pages/ui/styles.css";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen, within } from "@testing-library/react";
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import clip from "~/packages/samples/files/first-look.mp4?url";
import { sharedVolume } from "~/pages/ui/media/playback.ts";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { MediaPlayer } from "./media-player.tsx";

const chapters = [
  { start: 0, title: "Cups" },
  { start: 4, title: "Table" },
  { start: 60, title: "Never" },
];

// Without sound, so that the browser lets it start without a press.
beforeEach(() => sharedVolume.set({ muted: true, volume: 0 }));

const players = (labels: readonly string[], src = clip) => (
  <QueryClientProvider client={new QueryClient()}>
    <TooltipProvider>
      {labels.map((label) => (
        <section key={label} aria-label={label} style={{ width: 480 }}>
          <MediaPlayer src={src} chapters={chapters} opened={label === "opened"} onError={() => undefined} />
        </section>
      ))}
    </TooltipProvider>
  </QueryClientProvider>
);

const show = (...labels: readonly string[]) => render(players(labels));

const video = (label: string) => screen.getByRole("region", { name: label }).querySelector("video")!;
const button = (label: string, name: string) =>
  within(screen.getByRole("region", { name: label })).getByRole("button", { name });

test("an opened video starts, its chapters lead through it, and its track takes keys", async () => {
  show("opened");
  await expect.poll(() => video("opened").paused).toBe(false);
  await userEvent.click(button("opened", "Chapters, now 1 Cups"));
  const items = await screen.findAllByRole("menuitem");
  expect(items.map((item) => item.textContent)).toEqual(["1. Cups0:00", "2. Table0:04"]);
  await userEvent.click(items[1]!);
  await expect.poll(() => video("opened").currentTime).toBeGreaterThanOrEqual(4);
  await screen.findByRole("button", { name: "Chapters, now 2 Table" });

  const track = screen.getByRole("slider", { name: "Time" });
  track.focus();
  await userEvent.keyboard(" ");
  await expect.poll(() => video("opened").paused).toBe(true);
  await userEvent.keyboard("{Home}");
  await expect.poll(() => video("opened").currentTime).toBe(0);
  expect(track.ariaValueText).toBe("0:00 of 0:06, chapter 1 Cups");
});

test("a silent player comes back at half the volume, and only one is heard at a time", async () => {
  show("first", "second");
  await expect.poll(() => button("second", "Play").ariaDisabled).not.toBe("true");
  await userEvent.click(button("first", "Unmute"));
  expect(sharedVolume.read()).toEqual({ muted: false, volume: 0.5 });
  await userEvent.click(button("first", "Play"));
  await expect.poll(() => video("first").paused).toBe(false);
  await userEvent.click(button("second", "Play"));
  await expect.poll(() => video("second").paused).toBe(false);
  expect(video("first").paused).toBe(true);
});

test.each([
  ["whose address expires", (element: HTMLVideoElement) => element.dispatchEvent(new Event("error"))],
  ["of which a better copy comes", () => undefined],
])("a video %s plays on where it was", async (_, happen) => {
  const { rerender } = show("opened");
  const element = video("opened");
  await expect.poll(() => element.paused).toBe(false);
  element.pause();
  element.currentTime = 2;
  happen(element);
  rerender(players(["opened"], `${clip}?again`));
  await expect.poll(() => element.currentSrc).toContain("?again#t=2");
  await expect.poll(() => element.paused).toBe(false);
});
