import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "~/pages/ui/styles.css";
import { makePdf } from "../testing/make-pdf.ts";
import { PdfDocumentViewer } from "./pdf-document-viewer.tsx";

function open(pages: readonly string[], size = 1000n) {
  const url = URL.createObjectURL(new Blob([makePdf(pages)], { type: "application/pdf" }));
  return render(
    <div style={{ width: 700, height: 600 }}>
      <PdfDocumentViewer url={url} name="Book.pdf" size={size} />
    </div>,
  );
}

test("a long document shows its first pages, and finds and leads to what is in them", async () => {
  const texts = Array.from(
    { length: 101 },
    (_, index) => `Page ${index + 1} has ${index % 50 ? "tea" : "a cup"}`,
  );
  const { container, findByText, getByRole, findByRole } = open(texts);
  await findByText("Page 1 of 101");
  expect(container.querySelectorAll("canvas[data-page]")).toHaveLength(100);
  await findByText("Showing the first 100 pages. Download it to read the rest.");

  await userEvent.click(await findByRole("button", { name: "Outline" }));
  const beyond = await findByRole("menuitem", { name: texts[100]! });
  expect(beyond.ariaDisabled).toBe("true");
  await userEvent.click(getByRole("menuitem", { name: texts[29]! }));
  await findByText("Page 30 of 101");

  await userEvent.click(getByRole("button", { name: "Find in document" }));
  await userEvent.keyboard("A CUP");
  await findByText("1 of 2+");
  await userEvent.keyboard("{Shift>}{Enter}{/Shift}");
  await findByText("2 of 2+");
  const page = container.querySelector('canvas[data-page="51"]')!.parentElement!;
  // The mark lies over the words, which are 60 points from the left and 100 from the top.
  const mark = await vi.waitFor(() => {
    const found = page.querySelector("[aria-hidden] > span");
    expect(found).not.toBeNull();
    return found!.getBoundingClientRect();
  });
  const box = page.getBoundingClientRect();
  expect((mark.bottom - box.top) / box.height).toBeCloseTo(100 / 800, 1);
  expect((mark.left - box.left) / box.width).toBeGreaterThan(0.25);

  await userEvent.clear(getByRole("searchbox"));
  await userEvent.keyboard("wine");
  await findByText("None in 100 pages");
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() =>
    expect(document.activeElement).toBe(getByRole("button", { name: "Find in document" })),
  );
});

test("only pages near the view hold pictures", async () => {
  const { container, findByText } = open(Array.from({ length: 40 }, (_, index) => `Page ${index + 1}`));
  await findByText("Page 1 of 40");
  const drawn = () =>
    [...container.querySelectorAll<HTMLCanvasElement>("canvas[data-page]")]
      .filter(({ width, height }) => width > 300 && height > 300)
      .map((canvas) => Number(canvas.dataset["page"]));
  await vi.waitFor(() => expect(drawn()).toEqual([1, 2]));
  const scroller = container.querySelector("[role=document]")!;
  scroller.scrollTop = scroller.scrollHeight;
  await vi.waitFor(() => expect(drawn()).toEqual([39, 40]));
});

test("the wheel zooms about the pointer while its key is held", async () => {
  const { container, findByText } = open(["One", "Two", "Three"]);
  await findByText("Page 1 of 3");
  const scroller = container.querySelector("[role=document]")!;
  const page = container.querySelector('canvas[data-page="1"]')!;
  const { left, top } = scroller.getBoundingClientRect();
  const pointer = { clientX: left + 400, clientY: top + 300 };
  const under = () => {
    const box = page.getBoundingClientRect();
    return [(pointer.clientX - box.left) / box.width, (pointer.clientY - box.top) / box.height] as const;
  };
  const [x, y] = under();
  const { width } = page.getBoundingClientRect();
  for (let turn = 0; turn < 5; turn += 1)
    scroller.dispatchEvent(
      new WheelEvent("wheel", { ...pointer, deltaY: -100, ctrlKey: true, cancelable: true, bubbles: true }),
    );
  expect(page.getBoundingClientRect().width / width).toBeCloseTo(Math.E, 1);
  expect(under()[0]).toBeCloseTo(x, 2);
  expect(under()[1]).toBeCloseTo(y, 2);
});

test("says what can't be shown, and asks for nothing that is too large", async () => {
  const { findByText, rerender } = render(<PdfDocumentViewer url="data:,broken" name="Book.pdf" size={7n} />);
  expect(await findByText("This file can't be shown here.")).toBeVisible();
  rerender(<PdfDocumentViewer url="data:,broken" name="Book.pdf" size={64n * 1024n * 1024n + 1n} />);
  await findByText("This file is too large to preview.");
});
