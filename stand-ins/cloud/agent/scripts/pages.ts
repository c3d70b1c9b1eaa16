import type { JsonValue } from "@bufbuild/protobuf";
import { askForValue } from "../questions.ts";
import { awaitTasks, finish, startTasks } from "../tasks.ts";
import type { Reading } from "../thread.ts";
import { buildPage } from "../ui-pages.ts";
import type { Work } from "../work.ts";

export async function askInPage(work: Work): Promise<void> {
  const settled = await settleTone(work);
  if (settled)
    await work.offer(`${settled} Shall I draft the first lines?`, { text: "Draft the first lines" });
}

/** Asks a question that is answered in a page, and gives what the answer holds in words. */
async function settleTone(work: Work): Promise<string | undefined> {
  const answer = await askForValue(work, "Let’s set the tone together.", {
    question: "How should the film speak?",
    context: "Pick a tone, and move the pace until it feels right.",
    options: [{ label: "Calm" }, { label: "Playful" }],
    page: { path: "Kiln & Co/Pages/tone.html", title: "Tone of the film", html: tonePage },
  });
  if (!answer) return undefined;
  const { tone, pace } = textsOf(answer.value);
  if (tone && pace) return `${tone} it is, with ${pace} cuts a minute.`;
  return answer.text ? `${answer.text}, then.` : "Fine, I’ll choose the tone myself.";
}

/** Has a task ask its question in a page. */
export async function haveToneAsked(work: Work): Promise<void> {
  const taskIds = await startTasks(work, "I’ll have somebody work on the tone with you.", [
    { title: "Tone of the film", brief: "Ask how the film should speak, and settle its tone.", job: "tone" },
  ]);
  await awaitTasks(work, taskIds);
  await work.say("The tone is settled, then.");
}

export async function findTone(work: Work): Promise<void> {
  const settled = await settleTone(work);
  await finish(work, settled ?? "", { summary: "The film has its tone." });
}

/** Makes a page with a form, whose submit comes back as a message. */
export async function presentBrief(work: Work, { value }: Reading): Promise<void> {
  if (value !== undefined) {
    await readBrief(work, value);
    return;
  }
  const page = { path: "briefs/film-brief.html", title: "Film brief", html: briefPage };
  await buildPage(work, "Let’s begin with what it should be. I’ll make you a short brief to fill in.", page);
  await work.say("Send it when you’re ready, or leave it half done: I’ll see that, too.");
}

/** Has a task make a page. */
export async function makePriceList(work: Work): Promise<void> {
  const taskIds = await startTasks(work, "I’ll have the prices put on one page.", [
    { title: "Price list", brief: "Put the prices of the spring cups on one page.", job: "prices" },
  ]);
  await awaitTasks(work, taskIds);
  await work.say("The list is ready. Change a price there and send it, and I’ll keep to it.");
}

export async function writePriceList(work: Work): Promise<void> {
  const page = { path: "lists/price-list.html", title: "Price list", html: pricesPage };
  await buildPage(work, "Three glazes, three prices.", page);
  await finish(work, "", {
    summary: "One page with the prices of the spring cups.",
    outputs: [{ path: `/${page.path}`, title: page.title }],
  });
}

async function readBrief(work: Work, value: JsonValue): Promise<void> {
  const { name, audience, notes } = textsOf(value);
  const about = notes ? ` I’ll keep “${notes}” in mind.` : "";
  const title = name || "Untitled";
  await work.offer(
    `Thanks. “${title}” is for ${audience || "everybody"}, then.${about}

Shall I write a first script?`,
    { text: `Write the script for “${title}”` },
  );
}

function textsOf(value: JsonValue | undefined): Readonly<Record<string, string>> {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return {};
  return Object.fromEntries(
    Object.entries(value).map(([key, one]) => [key, typeof one === "string" ? one : JSON.stringify(one)]),
  );
}

const tonePage = `<!doctype html>
<html>
<head>
<title>Tone of the film</title>
<style>
  .pace { display: flex; align-items: center; gap: 12px; }
  .pace input { flex: 1; accent-color: var(--ui-accent); }
  .pace output { min-width: 11ch; text-align: end; font-variant-numeric: tabular-nums; }
  form { display: grid; gap: 16px; }
  .zk-actions { display: flex; justify-content: flex-end; }
</style>
</head>
<body class="zk">
<form>
  <div class="zk-seg" role="group" aria-label="Tone">
    <button type="button" aria-pressed="true">Calm</button>
    <button type="button" aria-pressed="false">Warm</button>
    <button type="button" aria-pressed="false">Playful</button>
  </div>
  <p class="zk-body" aria-live="polite"></p>
  <label class="pace">Pace <input type="range" min="4" max="24" value="10" aria-label="Cuts a minute"><output>10 a minute</output></label>
  <div class="zk-actions"><button class="zk-btn zk-primary">Use this tone</button></div>
</form>
<script>
  const form = document.querySelector("form");
  const tones = [...form.querySelectorAll("[aria-pressed]")];
  const pace = form.querySelector("input");
  const lines = {
    Calm: "“Six in the morning. The kiln is still cold.”",
    Warm: "“Come in, the tea is ready, and so is the clay.”",
    Playful: "“This cup has survived three moves and a toddler.”",
  };
  const choose = (chosen) => {
    tones.forEach((tone) => tone.setAttribute("aria-pressed", tone.textContent === chosen));
    form.querySelector("p").textContent = lines[chosen];
  };
  choose("Calm");
  const showPace = () => { form.querySelector("output").textContent = pace.value + " a minute"; };
  tones.forEach((tone) => tone.addEventListener("click", () => choose(tone.textContent)));
  pace.addEventListener("input", showPace);
  if (zumo.state.value) {
    choose(zumo.state.value.tone);
    pace.value = zumo.state.value.pace;
    showPace();
  }
  form.addEventListener("submit", () => {
    const tone = tones.find((one) => one.ariaPressed === "true").textContent;
    zumo.answer({ tone, pace: Number(pace.value) }, tone + ", " + pace.value + " cuts a minute");
  });
</script>
</body>
</html>
`;

const briefPage = `<!doctype html>
<html>
<head>
<title>Film brief</title>
<style>
  form { display: grid; gap: 20px; }
  fieldset { display: grid; gap: 8px; margin: 0; padding: 0; border: 0; }
  legend { margin-bottom: 8px; padding: 0; }
  fieldset label { display: flex; align-items: center; gap: 8px; }
  input[type="radio"] { accent-color: var(--ui-accent); }
</style>
</head>
<body class="zk">
<main class="zk-page">
  <h1 class="zk-page-title">Film brief</h1>
  <form>
    <label class="zk-field"><span class="zk-label">What is it called?</span><input class="zk-input" name="name" required placeholder="Morning at the kiln"></label>
    <fieldset>
      <legend class="zk-label">Who is it for?</legend>
      <label><input type="radio" name="audience" value="people who know us" checked> People who know us</label>
      <label><input type="radio" name="audience" value="newcomers"> Newcomers</label>
    </fieldset>
    <label class="zk-field"><span class="zk-label">Anything I should know?</span><textarea class="zk-textarea" name="notes" rows="3"></textarea></label>
    <div><button class="zk-btn zk-primary">Send brief</button></div>
  </form>
</main>
<script>
  const form = document.querySelector("form");
  const values = () => Object.fromEntries(new FormData(form));
  for (const [name, value] of Object.entries(zumo.state.draft ?? {})) form.elements[name].value = value;
  form.addEventListener("input", () => zumo.save(values()));
  const send = form.querySelector("button");
  form.addEventListener("input", () => { send.disabled = false; send.textContent = "Send brief"; });
  form.addEventListener("submit", async () => {
    Zumo.pending(send, true, "Sending");
    const sent = await zumo.submit(values(), "Here is my brief.").then(() => true, () => false);
    Zumo.pending(send, false);
    if (!sent) return Zumo.toast("That didn't go out. Try again.");
    send.disabled = true;
    send.textContent = "Brief sent";
  });
</script>
</body>
</html>
`;

const pricesPage = `<!doctype html>
<html>
<head>
<title>Price list</title>
<style>
  form { display: grid; gap: 16px; }
  table { width: 100%; border-collapse: collapse; }
  td { padding: 8px 0; border-bottom: 1px solid var(--ui-line-subtle); }
  td:last-child { width: 96px; }
</style>
</head>
<body class="zk">
<main class="zk-page">
  <h1 class="zk-page-title">Spring cups</h1>
  <form>
    <table>
      <tr><td>Ash glaze<td><input class="zk-input" type="number" min="1" name="ash" value="38" aria-label="Price of ash glaze">
      <tr><td>Celadon<td><input class="zk-input" type="number" min="1" name="celadon" value="42" aria-label="Price of celadon">
      <tr><td>Iron red<td><input class="zk-input" type="number" min="1" name="iron" value="45" aria-label="Price of iron red">
    </table>
    <div><button class="zk-btn zk-primary">Keep these prices</button></div>
  </form>
</main>
<script>
  const form = document.querySelector("form");
  const values = () => Object.fromEntries(new FormData(form));
  for (const [name, value] of Object.entries(zumo.state.draft ?? {})) form.elements[name].value = value;
  form.addEventListener("input", () => zumo.save(values()));
  form.addEventListener("submit", () => zumo.submit(values(), "Please keep these prices."));
</script>
</body>
</html>
`;
