import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { JsonValue } from "@bufbuild/protobuf";
import { readSample } from "../../files/sample-contents.ts";
import { readFile, saveFile } from "../place.ts";
import { pots, throwPot } from "../pottery.ts";
import { awaitTasks, madeIn, startTasks, type Task } from "../tasks.ts";
import type { Reading } from "../thread.ts";
import { buildPage } from "../ui-pages.ts";
import type { Work } from "../work.ts";
import { link } from "./links.ts";

interface KitPage {
  /** Its file here. */
  readonly name: "launch" | "directions" | "collection" | "supplies";
  /** Among the chat's files; its own in the folder of pages when absent. */
  readonly folder?: string;
  readonly title: string;
  /** What the page shows, by file name. */
  readonly files: () => Readonly<Record<string, Buffer>>;
  readonly says: string;
  /** To what came back; where things are ordered, to the names of those that are new. */
  readonly answer: (value: JsonValue) => string;
  readonly orders?: Orders;
}

/** What becomes of the things that are ordered in a page, by their names. */
interface Orders {
  readonly hasTaken: (work: Work, name: string) => boolean;
  /** Does what is new, and answers the order with the text. */
  readonly take: (work: Work, names: readonly string[], text: string) => Promise<void>;
}

const stills = () =>
  Object.fromEntries(
    ["two-cups.webp", "wide-table.webp", "dusk-still.webp"].map((name) => [name, readSample(name)]),
  );

const launch: KitPage = {
  name: "launch",
  title: "Launch plan",
  files: stills,
  says: "Here’s the launch on one page. Tick what you want made; the price follows.",
  answer: (pieces) => `Then I’ll begin with ${listOf(pieces)}.`,
  orders: begunAtOnce([
    { title: "Film", brief: "Render a preview of the launch film.", job: "film" },
    { title: "Three posters", brief: "Draw three upright posters for the launch.", job: "posters" },
    { title: "Shop page", brief: "Write the page that sells the set, with its prices.", job: "prices" },
  ]),
};

const directions: KitPage = {
  name: "directions",
  title: "Three directions",
  files: stills,
  says: "Three ways to go. Press a picture where something should change, and tell me what.",
  answer: (value) => {
    const notes = fieldOf(value, "notes");
    const count = Array.isArray(notes) ? notes.length : 0;
    const remark = count === 1 ? "your note" : `your ${count} notes`;
    return `${listOf(fieldOf(value, "direction"))} it is.${count > 0 ? ` I’ve read ${remark}.` : ""}`;
  },
};

const collection: KitPage = {
  name: "collection",
  title: "The collection",
  files: () =>
    Object.fromEntries(
      Object.entries(pots).map(([name, pot]) => [`${name}.glb`, throwPot(pot, name === "jug")]),
    ),
  says: "Six pots, thrown this morning. Turn them around, and add the ones you’d like to hold.",
  answer: (value) => `I’ve put these on the list for the studio: ${listOf(value)}.`,
  orders: keptOnList("Kiln & Co/Pots for the studio.md"),
};

/** A page that people keep as an app. */
const supplies: KitPage = {
  name: "supplies",
  folder: "apps/studio-supplies",
  title: "Studio supplies",
  files: () => ({ "zumo-app.json": Buffer.from('{ "name": "Studio supplies", "icon": "shop" }') }),
  says: "Tick what has run out. You can drag the app into a message when it’s about that.",
  answer: (value) => `I’ve put these on the shopping list: ${listOf(value)}.`,
  orders: keptOnList("Shopping list.md"),
};

export const presentLaunch = scriptOf(launch);
export const presentDirections = scriptOf(directions);
export const presentCollection = scriptOf(collection);
export const presentSupplies = scriptOf(supplies);

/** Presents the page; what comes back from it is answered. */
function scriptOf(page: KitPage) {
  const { name, folder = `Kiln & Co/Pages/${name}`, title, files, says, answer, orders } = page;
  return async (work: Work, { value }: Reading): Promise<void> => {
    if (value !== undefined) {
      if (orders) await takeOrder(work, page, orders, namesOf(fieldOf(value, "pieces") ?? value));
      else await work.say(answer(value));
      return;
    }
    await work.once(() => {
      for (const [file, bytes] of Object.entries(files())) saveFile(work, `${folder}/${file}`, bytes);
      return true;
    });
    const html = readFileSync(join(import.meta.dirname, `../kit-pages/${name}.html`), "utf8");
    await buildPage(work, "One moment, I’m putting it together.", {
      path: `${folder}/${title.toLowerCase().replaceAll(" ", "-")}.html`,
      title,
      html,
    });
    await work.say(says);
  };
}

/** In a Space, everybody's copy of a page knows only what they ordered themselves. The agent knows it all. */
async function takeOrder(work: Work, { answer }: KitPage, orders: Orders, names: readonly string[]) {
  const known = await work.once(() => names.filter((name) => orders.hasTaken(work, name)));
  const fresh = names.filter((name) => !known.includes(name));
  const remark =
    known.length > 0
      ? `${listOf(known)} had been ordered from this page already, so I won’t do that twice.`
      : "";
  if (fresh.length > 0) await orders.take(work, fresh, `${answer(fresh)} ${remark}`.trim());
  else await work.say(remark || answer(fresh));
}

function keptOnList(path: string): Orders {
  const lineOf = (name: string) => `- [ ] ${name}\n`;
  const read = (work: Work) => readFile(work, path)?.toString() ?? "";
  return {
    hasTaken: (work, name) => read(work).includes(lineOf(name)),
    take: async (work, names, text) => {
      await work.once(() => {
        saveFile(work, path, Buffer.from(read(work) + names.map(lineOf).join("")));
        return true;
      });
      await work.say(`${text} It’s saved as ${link(path)}.`);
    },
  };
}

function begunAtOnce(all: readonly Task[]): Orders {
  return {
    hasTaken: (work, name) => {
      const begun = work.cloud.threads.tasksOf(work.thread).filter(({ view }) => view.session.title === name);
      // What was stopped or refused can be ordered again.
      return begun.some(
        ({ id, view }) => view.session.turn?.state !== "terminal" || madeIn(work, id).length > 0,
      );
    },
    take: async (work, names, text) => {
      const taskIds = await startTasks(
        work,
        text,
        all.filter(({ title }) => names.includes(title)),
      );
      await awaitTasks(work, taskIds);
      const isWhole = taskIds.every((id) => madeIn(work, id).length > 0);
      await work.say(
        isWhole
          ? "That was the last of it: everything you ticked is done."
          : "That was the last of it, without what you left out.",
      );
    },
  };
}

function fieldOf(value: JsonValue, name: string): JsonValue | undefined {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? value[name] : undefined;
}

function listOf(value: JsonValue | undefined): string {
  return new Intl.ListFormat("en").format(namesOf(value)) || "nothing yet";
}

function namesOf(value: JsonValue | undefined): readonly string[] {
  return [value ?? []].flat().filter((one) => typeof one === "string");
}
