/*
 * Checks how the files of a kit are grouped and ordered by role, and how a reference to another
 * kit becomes a path.
 */
import { expect, test } from "vitest";
import { resolveKitUse } from "~/pages/repositories/kinds/kit-paths.ts";
import { groupKitAssets } from "./kit-assets.ts";
import { parseKitManifest } from "./kit-manifest.ts";

test("assets are told apart by the manifest, their folder or their name, in the order of the kind", () => {
  const { manifest } = parseKitManifest(
    "Hero.kit",
    JSON.stringify({
      kind: "character",
      assets: [{ path: "z.png" }, { path: "Portrait.png", role: "Face" }, { path: "outfits/b.png" }],
    }),
  );
  // Given in another order than expected, so the result can't come from the input's order.
  const paths = [
    "a.png",
    "faces.png",
    "outfits/a.png",
    "outfits/b.png",
    "expressions/smile.png",
    "Portrait.png",
    "sheet_front.png",
    "turnaround-back.png",
    "z.png",
  ];
  // In the outfits, b.png leads because the manifest lists it. "faces.png" gets no role, as a
  // letter follows "face", while z.png leads the rest for being listed.
  expect(groupKitAssets(manifest, paths)).toEqual([
    { role: "turnaround", paths: ["sheet_front.png", "turnaround-back.png"] },
    { role: "face", paths: ["Portrait.png"] },
    { role: "outfit", paths: ["outfits/b.png", "outfits/a.png"] },
    { role: "expression", paths: ["expressions/smile.png"] },
    { role: "", paths: ["z.png", "a.png", "faces.png"] },
  ]);
});

test.each([
  ["../Harbor.kit", { shared: false, path: "/Kits/Harbor.kit" }],
  ["./Props/Cup.kit", { shared: false, path: "/Kits/Hero.kit/Props/Cup.kit" }],
  ["../../../../Far.kit", { shared: false, path: "/Far.kit" }],
  ["shared:/Brand/Acme.kit", { shared: true, path: "/Brand/Acme.kit" }],
])("%s is found from its kit", (reference, found) => {
  // The kit itself counts as a folder, so one ".." from /Kits/Hero.kit gives /Kits; going up
  // further stops at the root.
  expect(resolveKitUse("/Kits/Hero.kit", reference)).toEqual(found);
});
