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
  readonly answer: (value: JsonValue) => string;
  /** The list, among the chat's files, on which that is kept. */
  readonly list?: string;
  /** What is begun with what came back, and what is said once it is done. */
  readonly begins?: { readonly tasks: (value: JsonValue) => readonly Task[]; readonly end: string };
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
  answer: (value) => `Then I’ll begin with ${listOf(fieldOf(value, "pieces"))}.`,
  begins: {
    tasks: (value) => launchTasks.filter(({ title }) => namesOf(fieldOf(value, "pieces")).includes(title)),
    end: "That was the last of it: everything you ticked is done.",
  },
};

const launchTasks: readonly Task[] = [
  { title: "Film", brief: "Render a preview of the launch film.", job: "film" },
  { title: "Three posters", brief: "Draw three upright posters for the launch.", job: "posters" },
  { title: "Shop page", brief: "Write the page that sells the set, with its prices.", job: "prices" },
];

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
  list: "Kiln & Co/Pots for the studio.md",
};

/** A page that people keep as an app. */
const supplies: KitPage = {
  name: "supplies",
  folder: "apps/studio-supplies",
  title: "Studio supplies",
  files: () => ({ "zumo-app.json": Buffer.from('{ "name": "Studio supplies", "icon": "shop" }') }),
  says: "Tick what has run out. You can drag the app into a message when it’s about that.",
  answer: (value) => `I’ve put these on the shopping list: ${listOf(value)}.`,
  list: "Shopping list.md",
};

export const presentLaunch = scriptOf(launch);
export const presentDirections = scriptOf(directions);
export const presentCollection = scriptOf(collection);
export const presentSupplies = scriptOf(supplies);

/** Presents the page; what comes back from it is answered. */
function scriptOf(page: KitPage) {
  const { name, folder = `Kiln & Co/Pages/${name}`, title, files, says, answer, begins, list } = page;
  return async (work: Work, { value }: Reading): Promise<void> => {
    if (value !== undefined) {
      const tasks = begins?.tasks(value) ?? [];
      if (begins && tasks.length > 0) {
        const taskIds = await startTasks(work, answer(value), tasks);
        await awaitTasks(work, taskIds);
        const isWhole = taskIds.every((id) => madeIn(work, id).length > 0);
        await work.say(isWhole ? begins.end : "That was the last of it, without what you left out.");
      } else if (list) {
        await work.once(() => {
          const lines = namesOf(value).map((one) => `- [ ] ${one}\n`);
          saveFile(work, list, Buffer.from((readFile(work, list)?.toString() ?? "") + lines.join("")));
          return true;
        });
        await work.say(`${answer(value)} It’s saved as ${link(list)}.`);
      } else await work.say(answer(value));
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

function fieldOf(value: JsonValue, name: string): JsonValue | undefined {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? value[name] : undefined;
}

function listOf(value: JsonValue | undefined): string {
  return new Intl.ListFormat("en").format(namesOf(value)) || "nothing yet";
}

function namesOf(value: JsonValue | undefined): readonly string[] {
  return [value ?? []].flat().filter((one) => typeof one === "string");
}
