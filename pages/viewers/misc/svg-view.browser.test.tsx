import "~/pages/ui/styles.css";
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { SvgView } from "./svg-view.tsx";

const drawing = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 10"><path d="M0 0h30v10z"/></svg>';

test("draws an SVG in its own shape, and says when it can't", async () => {
  const { rerender } = render(
    <div style={{ width: 300, height: 300 }}>
      <SvgView text={drawing} name="logo.svg" />
    </div>,
  );
  expect(screen.getByRole("status").textContent).toBe("Opening logo.svg…");
  await expect.poll(() => screen.queryByRole("status")).toBeNull();
  const { width, height } = screen.getByRole("img", { name: "logo.svg" }).getBoundingClientRect();
  expect(width / height).toBeCloseTo(3, 1);

  rerender(<SvgView text="<svg" name="logo.svg" />);
  const alert = await screen.findByRole("alert");
  expect(alert.textContent).toBe("logo.svg can’t be drawn. Its code may still show it.");
});
