import "~/pages/ui/styles.css";
import { render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { SidePanel, sidePanelRowClass } from "./side-panel.tsx";

function Row({ width }: { readonly width: number }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <TooltipProvider>
      <button onClick={() => setOpen(true)}>Show info</button>
      <div className={sidePanelRowClass} style={{ width, height: 300 }}>
        <main className="min-w-0 flex-1" />
        <SidePanel
          side={isOpen ? "info" : undefined}
          label={() => "Details"}
          onClose={() => setOpen(false)}
          content={() => "2 MB"}
        />
      </div>
    </TooltipProvider>
  );
}

test.each([
  ["stands beside what it tells about", 900, 580],
  ["covers it in a row that is too narrow for both", 360, 360],
])("the panel %s, and gives the keys back as it closes", async (_, width, left) => {
  render(<Row width={width} />);
  const opener = screen.getByRole("button", { name: "Show info" });
  await userEvent.click(opener);
  await expect.poll(() => screen.getByRole("complementary").clientWidth).toBeGreaterThanOrEqual(320);
  expect(screen.getByRole("main").clientWidth).toBe(left);
  await userEvent.click(screen.getByRole("button", { name: "Close details" }));
  expect(document.activeElement).toBe(opener);
});
