import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { SessionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { filterPaletteItems, listedTasks } from "./palette-items.tsx";

test("tasks are found by their title and place, save those of a Space that the person has left", () => {
  const sessions = [
    { title: "Chat itself", main: true },
    { title: "" },
    { title: "Glaze colours" },
    { title: "Shot list", spaceId: "kiln" },
    { title: "Old posters", spaceId: "left" },
  ].map((init) => create(SessionSchema, init));
  const items = listedTasks(sessions, [{ id: "kiln", name: "Kiln & Co" }]).map(({ session, detail }) => ({
    label: session.title,
    detail,
  }));
  expect(items).toEqual([
    { label: "Glaze colours", detail: "Chat" },
    { label: "Shot list", detail: "Chat · Kiln & Co" },
  ]);
  expect(filterPaletteItems(items, " KILN ").map(({ label }) => label)).toEqual(["Shot list"]);
});
