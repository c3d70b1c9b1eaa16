/*
 * Drives the kit's controls in a browser page: each test opens one, puts markup into main, sends
 * clicks, keys or pointer events, and checks attributes and what was announced. Three of the tests
 * rely on the kit listening on the document, since their markup arrives after the page has opened.
 * changesOf has to run before the presses whose changes are compared, because it only collects
 * events from then on.
 */
import { expect, test } from "vitest";
import { openKitPage } from "../testing/kit-page.ts";

/** What the page was told of each choice. */
function changesOf(page: Document): readonly object[] {
  const changes: object[] = [];
  page.addEventListener("zk-change", (event) => changes.push((event as CustomEvent<object>).detail));
  return changes;
}

test("several options are picked up to the limit, and told in the order of the picks", async () => {
  const { kit, document, part } = await openKitPage("<main></main>");
  const options = ["a", "b", "c"].map((id) => ({ id, label: id }));
  part("main").innerHTML = kit.ui.pickGrid(options, "c", { max: 2 });
  const changes = changesOf(document);
  // The click starts at the label inside the option, so it counts only because the handler climbs
  // from the target to the option around it.
  const press = (id: string) => part(`[data-value=${id}] .zk-option-label`).click();

  press("a");
  press("b");
  expect(part(".zk-toast").textContent).toBe("Pick up to 2");
  expect(part("[data-value=b]").getAttribute("aria-pressed")).toBe("false");
  press("c");
  press("a");
  // The refused press on b leaves no entry. Taking c away reports c as the value, but a as what to
  // show, since a is the pick that remains.
  expect(changes).toEqual([
    { value: "a", values: ["c", "a"], show: "a" },
    { value: "c", values: ["a"], show: "a" },
    { value: "a", values: [], show: undefined },
  ]);
});

test("one of several replaces the one before: options, segments and filters", async () => {
  const { kit, document, part } = await openKitPage("<main></main>");
  part("main").innerHTML = `
    ${kit.ui.pickGrid([{ id: "a" }, { id: "b" }], "a")}
    <div class="zk-seg"><button data-value="c" aria-pressed="true">C</button><button data-value="d">D</button></div>
    <div class="zk-filters"><button class="zk-chip" data-value="e" aria-pressed="true">E</button><button class="zk-chip" data-value="f">F</button></div>`;
  const changes = changesOf(document);
  for (const value of ["b", "d", "f"]) part(`[data-value=${value}]`).click();
  // These controls have no data-max, so each press announces one value, and announce fills in
  // values as a list of just that one.
  expect(changes).toEqual(["b", "d", "f"].map((value) => ({ value, values: [value], show: value })));
  expect(kit.$$("[aria-pressed=true]").map((item) => item.dataset["value"])).toEqual(["b", "d", "f"]);
});

test("a checkbox row is checked by mouse and keys, and says where its thing is sold", async () => {
  const { kit, document, part } = await openKitPage("<main></main>");
  const item = {
    id: "clay",
    label: "Clay",
    usd: 12,
    checkbox: true,
    href: "https://www.clay.example/bags?of=10&<b>",
  };
  part("main").innerHTML = kit.ui.priceList({ items: [item, { label: "Glaze", usd: 7.5 }] });
  expect(part("[data-slot=total]").textContent).toBe("$19.50");
  const changes = changesOf(document);
  const row = part("[role=checkbox]");
  // The key reaches the row as a click, so this also covers the path that a mouse takes.
  row.dispatchEvent(new KeyboardEvent("keydown", { key: " ", bubbles: true }));
  expect(row.getAttribute("aria-checked")).toBe("true");
  expect(part("small").textContent).toBe("clay.example/bags?of=10&%3Cb%3E");
  // Nothing looks as if it led there: a page can't open a store.
  expect(document.querySelector("a, small *")).toBeNull();
  row.click();
  expect(changes).toEqual([
    { value: "clay", values: ["clay"], show: "clay" },
    { value: "clay", values: [], show: undefined },
  ]);
});

test("a trim handle stops before it meets the other one", async () => {
  const { kit, document, part } = await openKitPage('<main style="width:400px"></main>');
  part("main").innerHTML = kit.ui.trim({ start: 10, duration: 60, a: 0.2, b: 0.5 });
  const range = () => part(".zk-trim .zk-meta").textContent.replaceAll("\u00a0", " ");
  // The spans are read without a gap between them: 10 + 0.2 × 60 is 0:22, 10 + 0.5 × 60 is 0:40,
  // and then comes the length, 18 s.
  await expect.poll(range).toBe("0:22 to 0:4018 s");
  const changes = changesOf(document);
  const handle = part("[data-end=a]");
  const point = (type: string, clientX: number) =>
    handle.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true }));
  point("pointerdown", 80);
  // Far beyond the other handle at 0.5. The start stops at 0.45, which is 10 + 27 = 37 seconds and
  // leaves 3 s selected.
  point("pointermove", 390);
  point("pointerup", 390);
  expect(range()).toBe("0:37 to 0:403 s");
  // Three pointer events make one change: the page hears of a drag once, with both ends.
  expect(changes).toEqual([{ value: { a: 0.45, b: 0.5 }, values: [{ a: 0.45, b: 0.5 }], show: undefined }]);
});

test("what a page adds later comes alive by itself", async () => {
  const { part } = await openKitPage("<main></main>");
  part("main").innerHTML =
    '<div class="zk-wave" data-peaks="0,0.5,1"></div><div class="zk-wave" data-peaks=""></div><i data-icon="play" data-size="14" class="zk-fill"></i><input type="range" class="zk-slider" min="20" max="60" value="30">';
  // Polled, because the bars needn't be there right after the markup is set. A peak of 0 still
  // gets a bar of 0.04.
  await expect
    .poll(() =>
      [...part(".zk-wave").children].map((bar) => (bar as HTMLElement).style.getPropertyValue("--p")),
    )
    .toEqual(["0.04", "0.5", "1"]);
  // A sound that is still to be made.
  expect(part('[data-peaks=""]').children).toHaveLength(0);
  expect(part("svg.zk-icon.zk-fill").children).toHaveLength(1);
  // The knob at 30 stands a quarter of the way from 20 to 60.
  expect(part(".zk-slider").style.getPropertyValue("--v")).toBe("25%");
});
