import { creditsFor, creditsLeft } from "../spending.ts";
import { madeIn } from "../tasks.ts";
import type { Work } from "../work.ts";
import { link } from "./links.ts";

const mostListed = 10;

/** Names what it made in a chat: what it wrote there, then what each task ended with. */
export async function listWork(work: Work): Promise<void> {
  const lines = await work.once(() => {
    const { cloud, thread } = work;
    const written = thread.view.presented.filter(({ replaced }) => !replaced);
    const tasks = cloud.threads.tasksOf(thread).map((task) => ({
      title: task.view.session.title,
      files: madeIn(work, task.id),
    }));
    return [
      ...written.map(({ path }) => `- ${link(path)}`),
      ...tasks
        .filter(({ files }) => files.length > 0)
        .map(({ title, files }) => `- **${title}**: ${files.map(({ path }) => link(path)).join(", ")}`),
    ].slice(-mostListed);
  });
  if (lines.length > 0) await work.say(`This is what I’ve made for you:\n\n${lines.join("\n")}`);
  else await work.offer("Nothing yet. Shall we begin with a brief?", { text: "Give me a brief" });
}

export async function tellPrices(work: Work): Promise<void> {
  const left = await work.once(() => Math.floor(creditsLeft(work.cloud, work.thread)));
  const credits = (count: number) => `${count.toLocaleString("en")} credits`;
  await work.offer(
    `Planning costs next to nothing. What I make has a price:

| | |
|---|---|
| A picture | ${credits(creditsFor.picture)} |
| A change to one | ${credits(creditsFor.edit)} |
| A shot | ${credits(creditsFor.shot)} |

You have ${credits(left)} left. The opening of the film, with three shots and its stills, takes ${credits(openingCredits)}.

Shall I make it?`,
    { text: "Make the opening" },
  );
}

const openingCredits = 3 * creditsFor.shot + 2 * creditsFor.picture + creditsFor.edit;
