/*
 * Renders the breadcrumbs at a generous width, measures every crumb there, then narrows the row by
 * computed amounts and checks which names are whole, cut or down to the icon. The stylesheet is
 * needed because these states come from layout alone.
 */
import "~/pages/ui/styles.css";
import { render, screen, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { FolderBreadcrumbs } from "./folder-breadcrumbs.tsx";

const names = ["Finder", "Film", "Glazes"];
const crumbs = names.slice(1).map((label) => ({ key: label, label }));

function Path({ width }: { readonly width: number }) {
  return (
    <div style={{ width }}>
      <FolderBreadcrumbs crumbs={crumbs} over={undefined} onTop={() => undefined} />
    </div>
  );
}

/**
 * A cut name has more text than box, so its scrollWidth exceeds its clientWidth. A clientWidth of
 * 0 means that only the icon is left.
 */
function stateOf(name: string): string {
  const { clientWidth, scrollWidth } = screen.getByText(name);
  return clientWidth === scrollWidth ? "whole" : clientWidth > 0 ? "cut" : "icon";
}

test("names in a path give way one after another, and that of what is open last", async () => {
  const { container, rerender } = render(<Path width={1000} />);
  const widthOf = (element: Element): number => element.getBoundingClientRect().width;
  // What the nav takes outside its list, so that the widths of the crumbs can be turned into a
  // width for the whole path.
  const besideRow = 1000 - widthOf(container.querySelector("ol")!);
  const whole = besideRow + [...container.querySelectorAll("li")].reduce((sum, li) => sum + widthOf(li), 0);
  const gap = 6;
  // A name that goes frees its gap to the icon too, so both are counted together.
  const [finder, film] = names.map((name) => widthOf(screen.getByText(name)) + gap) as [number, number];
  for (const [missing, states] of [
    [0, ["whole", "whole", "whole"]],
    [10, ["cut", "whole", "whole"]],
    [finder + 10, ["icon", "cut", "whole"]],
    [finder + film + 10, ["icon", "icon", "cut"]],
  ] as const) {
    // Rounded up, or a fraction of a pixel could already cut a name when 0 is missing.
    rerender(<Path width={Math.ceil(whole) - missing} />);
    await waitFor(() => expect(names.map(stateOf)).toEqual(states));
  }
});
