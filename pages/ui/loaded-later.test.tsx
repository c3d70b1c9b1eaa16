/*
 * Checks that components made by one `loadedLater` call share a single load, and that a failed
 * load is not kept. The first test holds the load open by hand to see both states; the second
 * fails it once and draws twice.
 */
import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { DrawnApart } from "./drawn-apart.tsx";
import { loadedLater } from "./loaded-later.tsx";

test("what loads later is asked for once, and shows to all who wait for it", async () => {
  let arrive = () => {};
  const load = vi.fn(async () => {
    await new Promise<void>((resolve) => (arrive = resolve));
    return ({ name }: { readonly name: string }) => `Hello ${name}`;
  });
  const Greeting = loadedLater(load);
  const { container } = render(
    <>
      <Greeting name="Maya" meanwhile="…" />, <Greeting name="Jonas" />
    </>,
  );
  // The load has begun, as `render` runs effects before it returns. The second greeting has no
  // `meanwhile`, so nothing follows the comma.
  expect(container.textContent).toBe("…, ");
  await act(async () => arrive());
  expect(container.textContent).toBe("Hello Maya, Hello Jonas");
  expect(load).toHaveBeenCalledOnce();
});

test("whoever shows failures around it tells that it didn’t load, and the next one tries again", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const load = vi.fn(async () => () => "Hello");
  // Only the first call fails; the next falls back to the function above.
  load.mockRejectedValueOnce(new Error("gone"));
  const Greeting = loadedLater(load);
  const show = () =>
    render(
      <DrawnApart item="" instead="It didn’t load">
        <Greeting meanwhile="…" />
      </DrawnApart>,
    ).container;
  const first = show();
  await expect.poll(() => first.textContent).toBe("It didn’t load");
  const second = show();
  await expect.poll(() => second.textContent).toBe("Hello");
});
