/*
 * Supplies fixed data for a simulated set of tools: the steps of its installation, with sizes and
 * durations, and the packages in it. The total size is derived from the steps, so the two can't
 * drift apart, while the package list is kept by hand.
 */
import type { LocalToolsPackage } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";

interface ToolboxStep {
  /**
   * A whole number, as BigInt throws a RangeError when the sum has a fraction.
   */
  readonly what: string;
  readonly bytes: number;
  readonly ms: number;
}

/**
 * The bytes add up to 524,500,000, the size that simulatedToolbox reports; the last step takes
 * time but adds nothing to it.
 */
export const simulatedToolboxSteps: readonly ToolboxStep[] = [
  { what: "Downloading uv", bytes: 46_400_000, ms: 1500 },
  { what: "Downloading Python 3.11.17", bytes: 73_800_000, ms: 2500 },
  {
    what: "Installing Pillow, pillow-heif, NumPy, SciPy, scikit-image, OpenCV and pyvips",
    bytes: 404_300_000,
    ms: 5000,
  },
  { what: "Checking it", bytes: 0, ms: 1500 },
];

const packages: readonly (readonly [name: string, version: string])[] = [
  ["libcxx", "23.1.3"],
  ["libzlib", "1.3.2"],
  ["uv", "0.13.1"],
  ["zstd", "1.5.7"],
  ["Python", "3.11.17"],
  ["cffi", "2.1.1"],
  ["imageio", "2.38.1"],
  ["lazy-loader", "0.6"],
  ["networkx", "3.6.1"],
  ["numpy", "2.4.6"],
  ["opencv-python-headless", "4.10.0.84"],
  ["packaging", "26.3"],
  ["pillow", "13.0.0"],
  ["pillow-heif", "1.8.1"],
  ["pycparser", "3.11"],
  ["pyvips", "3.2.0"],
  ["pyvips-binary", "8.18.7"],
  ["scikit-image", "0.26.0"],
  ["scipy", "1.17.1"],
  ["tifffile", "2026.3.3"],
];

/** What the tools are, whatever state they are in. */
export const simulatedToolbox = {
  size: BigInt(simulatedToolboxSteps.reduce((sum, { bytes }) => sum + bytes, 0)),
  packages: packages.map(([name, version]): LocalToolsPackage => ({
    $typeName: "zumo.desktop.v1.LocalToolsPackage",
    name,
    version,
  })),
};
