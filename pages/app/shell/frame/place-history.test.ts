import { expect, test } from "vitest";
import { noPlaces, replaced, visited } from "./place-history.ts";

const at = (place: string, href = place) => ({ place, href });

test("going back leads to the previous place as it was left, and a new way drops what lay ahead", () => {
  const walked = [at("/"), at("/?space=kiln"), at("/?space=kiln", "/?space=kiln&file=a"), at("/settings")];
  const list = walked.reduce(visited, noPlaces);
  expect(list.entries.map(({ href }) => href)).toEqual(["/", "/?space=kiln&file=a", "/settings"]);

  const back = visited({ ...list, jump: 1 }, at("/?space=kiln", "/?space=kiln&file=a"));
  expect(back).toEqual({ entries: list.entries, current: 1 });
  expect(visited(back, at("/computers")).entries.map(({ place }) => place)).toEqual([
    "/",
    "/?space=kiln",
    "/computers",
  ]);
});

test("an address that passes on to another is no place of its own", () => {
  const inSpace = visited(visited(noPlaces, at("/")), at("/?space=kiln"));
  const toTask = replaced(visited(inSpace, at("/sessions/7")), at("/", "/?steps=7"));
  expect(toTask.entries.map(({ href }) => href)).toEqual(["/", "/?space=kiln", "/?steps=7"]);
  const toItself = replaced(visited(inSpace, at("/open")), at("/?space=kiln", "/?space=kiln&file=a"));
  expect(toItself.entries.map(({ href }) => href)).toEqual(["/", "/?space=kiln&file=a"]);
  expect(toItself.current).toBe(1);

  // The task's page leads to its chat, unless it is asked for its log.
  const log = at("/sessions/7", "/sessions/7?log=true");
  const fromItsLog = replaced(visited(visited(inSpace, log), at("/sessions/7")), at("/", "/?steps=7"));
  expect(fromItsLog.entries.slice(2).map(({ href }) => href)).toEqual([log.href, "/?steps=7"]);
});

test("99 places lie behind the current one at most", () => {
  const places = Array.from({ length: 150 }, (_, number) => at(`/sessions/${number}`));
  const { entries, current } = places.reduce(visited, noPlaces);
  expect([entries.length, current, entries[0]?.place]).toEqual([100, 99, "/sessions/50"]);
});
