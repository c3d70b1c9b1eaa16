import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { touchPageQuery } from "./kept-pages.ts";

test("the four pages used last are kept, and all that are on screen", () => {
  const client = new QueryClient();
  const open = (page: string) => {
    client.setQueryData([page], page);
    touchPageQuery(client, JSON.stringify([page]));
  };
  open("watched");
  const leave = new QueryObserver(client, { queryKey: ["watched"], enabled: false }).subscribe(() => {});
  for (const page of ["a", "b", "c", "d", "e"]) open(page);
  const kept = () =>
    client
      .getQueryCache()
      .getAll()
      .map(({ queryKey }) => queryKey[0]);
  expect(kept()).toEqual(["watched", "b", "c", "d", "e"]);
  leave();
  open("f");
  expect(kept()).toEqual(["c", "d", "e", "f"]);
});
