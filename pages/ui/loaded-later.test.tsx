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
  expect(container.textContent).toBe("…, ");
  await act(async () => arrive());
  expect(container.textContent).toBe("Hello Maya, Hello Jonas");
  expect(load).toHaveBeenCalledOnce();
});

test("whoever shows failures around it tells that it didn’t load", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const Lost = loadedLater(() => Promise.reject(new Error("gone")));
  const { container } = render(
    <DrawnApart item="" instead="It didn’t load">
      <Lost meanwhile="…" />
    </DrawnApart>,
  );
  await expect.poll(() => container.textContent).toBe("It didn’t load");
});
