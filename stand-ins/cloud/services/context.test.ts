/*
 * Exercises the context service through a signed-in client, and the indexing behind it by direct
 * calls. Files go straight into the cloud's state with putFile, so uploads play no part, and the
 * answers are then compared with what the service returns. The tests use the one cloud in
 * `running`, and most of them write to the first personal repository in its state.
 */
import { Code } from "@connectrpc/connect";
import { createCanvas } from "@napi-rs/canvas";
import { expect, test } from "vitest";
import { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { indexOf } from "../files/indexing.ts";
import { preparePreview } from "../files/previews.ts";
import { putFile } from "../files/put-file.ts";
import { clientOf, failureOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const running = testCloud();
const workspaceId = sampleWorkspaces[0].id;

test("files are found by name and by what they show, only where the person may read", async () => {
  const own = clientOf(ContextService, running.origin, await signIn(running.origin));
  // The ids cover every repository in the state, including those the caller can't read. That lets
  // the second person below send the very same request.
  const repositoryIds = running.cloud.state.repositories.map((one) => one.id);
  const named = await own.searchRepositoryFiles({ workspaceId, repositoryIds, query: "shot list" });
  expect(named.files.map((one) => one.path)).toEqual(["Kiln & Co/Shot list.xlsx"]);
  const { results } = await own.searchRepositoryMedia({ workspaceId, repositoryIds, query: "vase plate" });
  expect(results.map((one) => [one.path, one.startMs])).toContainEqual([
    "Kiln & Co/Film/First look.mp4",
    4200n,
  ]);
  // Eleven words make this a long query, of which "vase", "bowl", "evening" and "light" count. Two
  // shared words would be enough to match; the picture that shares the most has to come first.
  const summary = "A vase, a cup and a bowl in red evening light.";
  const similar = await own.searchRepositoryMedia({ workspaceId, repositoryIds, query: summary });
  expect(similar.results[0]?.path).toBe("Moodboard/Dusk.webp");

  const other = clientOf(
    ContextService,
    running.origin,
    await signIn(running.origin, "priya@tidewater.example"),
  );
  // An unreadable repository is left out without a failure, so the answer is an empty list.
  const hidden = await other.searchRepositoryFiles({ workspaceId, repositoryIds, query: "shot list" });
  expect(hidden.files).toEqual([]);
});

test("names that begin with the typed letters come first, their accents left out or not", async () => {
  const { cloud, origin } = running;
  const own = clientOf(ContextService, origin, await signIn(origin));
  const repository = cloud.state.repositories.find((one) => one.kind === "personal")!;
  // The names go in as the reverse of the expected order, so the order in which they were put
  // can't pass for sorting. 9 has to come before 10, and "Blanc écume" last although B comes
  // before E.
  for (const name of ["Blanc écume.txt", "Écume 10.txt", "Écume 9.txt"])
    putFile(cloud, repository, name, Buffer.from("glaze"), { personId: "" });
  const search = { workspaceId, repositoryIds: [repository.id], query: "ecume" };
  const { files } = await own.searchRepositoryFiles(search);
  expect(files.map(({ path }) => path)).toEqual(["Écume 9.txt", "Écume 10.txt", "Blanc écume.txt"]);
});

test("a new picture is queued, then indexed, then described", async () => {
  const { cloud } = running;
  const repository = cloud.state.repositories.find((one) => one.kind === "personal")!;
  const picture = createCanvas(40, 20);
  const drawing = picture.getContext("2d");
  drawing.fillStyle = "#0000ff";
  drawing.fillRect(0, 0, 40, 20);
  const bytes = picture.toBuffer("image/png");
  const admission = putFile(cloud, repository, "Blue.png", bytes, { personId: "" });
  const { contentId } = admission;
  preparePreview(cloud, repository, admission, "Blue.png");
  // Asks for the index as it stands at a chosen time, so the three states can be compared without
  // waiting for them.
  const stateAt = (ms: number) => indexOf(cloud, contentId, ms);
  await expect.poll(() => cloud.state.previews[contentId]?.state).toBe("ready");
  expect([0, 3000, 9000].map((ms) => stateAt(ms)?.status)).toEqual(["queued", "indexing", "ready"]);
  expect(stateAt(9000)?.described?.summary).toBe("A picture of 40 × 20 pixels, mostly blue.");
  expect(indexOf(cloud, "unknown")).toBeUndefined();
});

test("a skill is called what its folder is called, and only a faulty one is reported", async () => {
  const own = clientOf(ContextService, running.origin, await signIn(running.origin));
  const repository = running.cloud.state.repositories.find((one) => one.kind === "personal")!;
  const put = (path: string, text: string) =>
    putFile(running.cloud, repository, `Skills/${path}`, Buffer.from(text), { personId: "" });
  // Four cases: no head gives a diagnostic, no SKILL.md gives nothing at all, a missing name is no
  // fault, and a name in the head loses to the folder's.
  put("broken/SKILL.md", "no head");
  put("waits/notes.txt", "no instructions yet");
  put("unnamed/SKILL.md", "---\ndescription: What this skill does.\nversion: 1\n---\n");
  put("renamed/SKILL.md", "---\nname: before\ndescription: Names shots.\n---\n");
  const { skills, diagnostics } = await own.listSkills({ workspaceId, repositoryId: repository.id });
  // Naming a repository leaves the built-in skills out, so "frame-notes" has to come from the
  // repository itself.
  expect(skills.map((one) => one.name)).toEqual(["frame-notes", "renamed", "unnamed"]);
  expect(diagnostics).toMatchObject([{ code: "invalid_skill", path: "/Skills/broken/SKILL.md" }]);
  expect((await failureOf(own.getSkill({ workspaceId, name: "broken" }))).code).toBe(Code.NotFound);
});
