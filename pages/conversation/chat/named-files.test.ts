import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { ViewSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { namedFiles } from "./named-files.ts";

test("what was shown is named once, the newest first, without what nobody can open", () => {
  const shown = (path: string, more = {}) => ({ path, published: true, ...more });
  const view = create(ViewSchema, {
    presentedUis: [
      { path: "/motion/steam/index.html" },
      { path: "/apps/shop/index.html" },
      { path: "plan.html" },
    ],
    presented: [
      shown("/takes/cup.png", { title: "First cup" }),
      shown("film.mp4", { preview: { posterPath: "film.jpg" } }),
      shown("old.png", { replaced: true }),
      shown("soon.png", { published: false }),
      shown("takes/cup.png", { title: "Second cup" }),
    ],
  });
  expect(namedFiles(view, [])).toEqual([
    { path: "takes/cup.png", title: "Second cup", meta: "Image", poster: undefined },
    { path: "film.mp4", title: "film.mp4", meta: "Video", poster: "film.jpg" },
    { path: "plan.html", title: "plan.html", meta: "Page" },
    { path: "motion/steam/index.html", title: "steam", meta: "Motion" },
  ]);
});
