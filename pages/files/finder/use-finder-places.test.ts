import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { SpaceSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { spacePlaces } from "./use-finder-places.ts";

test("a Space that can be taken for another place says whom it is shared with", () => {
  const spaceOf = (name: string, ...others: readonly string[]) =>
    create(SpaceSchema, {
      name,
      members: ["Maya", ...others].map((person) => ({ userId: person, name: person })),
    });
  const spaces = [
    spaceOf("Spring", "Jonas"),
    spaceOf("Autumn window", "Jonas"),
    spaceOf("autumn  Window", "Priya", "Ann"),
    spaceOf("SHARED", "Ann"),
    spaceOf("Zu mo"),
  ];
  expect(spacePlaces(spaces, ["Zumo", "Shared"], "Maya").map(({ name }) => name)).toEqual([
    "Spring",
    "Autumn window (Jonas)",
    "autumn  Window (Priya, Ann)",
    "SHARED (Ann)",
    "Zu mo (only you)",
  ]);
});
