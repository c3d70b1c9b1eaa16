/*
 * Reads pixels back from the canvas, so it needs a real browser and the real styles that give the
 * canvas its size.
 */
import { render } from "@testing-library/react";
import { expect, test } from "vitest";
import "~/pages/ui/styles.css";
import { LaneWave } from "./lane-wave.tsx";

test("a new version shows no wave of the old one while its own is worked out", () => {
  const wave = (peaks?: Float32Array) => (
    <div style={{ display: "flex", width: 200, height: 32 }}>
      <LaneWave peaks={peaks} from={0} scale={100} />
    </div>
  );
  const { container, rerender } = render(wave(new Float32Array(400).fill(1)));
  const isBlank = () => {
    const canvas = container.querySelector("canvas")!;
    const { data } = canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height);
    return data.every((value) => value === 0);
  };
  expect(isBlank()).toBe(false);
  // Keeps the same canvas element, so the old wave goes only if the component clears it.
  rerender(wave());
  expect(isBlank()).toBe(true);
});
