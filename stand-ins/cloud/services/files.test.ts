/*
 * Drives the file, version, event and repository services over HTTP, the way a client does.
 * openFiles signs a person in and gives clients and helpers tied to that person's personal
 * repository, and the tests build on those. New content takes two steps: upload sends the bytes
 * and gives an admission id, then an edit or attachment names that id. The tests use one running
 * cloud, whose time is moved on, whose events are forgotten and which is restarted along the way,
 * so each opens its own clients.
 */
import { createHash, randomUUID } from "node:crypto";
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { EditOutcome, RecoverOutcome, RenditionStatus } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import {
  EventService,
  FileService,
  RepositoryService,
  VersionService,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { endlessPdf } from "~/tests/drawn-pdf.ts";
import { clientOf, failureOf, nextOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const running = testCloud();
const workspaceId = sampleWorkspaces[0].id;
/**
 * Each call makes a new request id. A test that wants to repeat a request has to keep the object
 * and send it again.
 */
const retry = () => ({ retryScope: "scope", requestId: randomUUID() });

async function openFiles(email?: string) {
  const token = await signIn(running.origin, email);
  const { workspaces } = await clientOf(WorkspaceService, running.origin, token).listWorkspaces({});
  // Takes the first workspace listed. It has to be the one in workspaceId, because its repository
  // ids are used together with that id.
  const [{ personalRepositoryId, libraryRepositoryId }] = workspaces as [(typeof workspaces)[number]];
  const repository = { workspaceId, repoId: personalRepositoryId };
  const files = clientOf(FileService, running.origin, token);
  const versions = clientOf(VersionService, running.origin, token);
  const { defaultBranchId: branchId } = await versions.listBranches({ repository });
  // Selecting by branch reads the present state; a test passes a revision id instead to read an
  // earlier one.
  const selector = { at: { case: "branchId" as const, value: branchId } };

  /** Uploads bytes as the app does and gives the id that a write names. */
  const upload = async (bytes: Buffer) => {
    // The whole file is sent as one chunk, so its digest and length serve for the chunk, and the
    // answer has one upload with one part.
    const digest = createHash("sha256").update(bytes).digest("hex");
    const length = BigInt(bytes.length);
    const manifests = [{ totalLength: length, chunks: [{ digest, length }] }];
    const { uploads } = await files.beginUploads({ repository, request: retry(), branchId, manifests });
    const { upload: handle, parts } = uploads[0]!;
    const { uploadUrl, uploadHeaders } = parts[0]!;
    // The status isn't looked at here. A refused part shows only later, when something tries to
    // use the admission id.
    await fetch(uploadUrl, { method: "PUT", headers: uploadHeaders, body: new Uint8Array(bytes) });
    return handle!.admissionId;
  };
  const resolve = async (path: string) => (await files.resolvePath({ repository, selector, path })).entry!;
  // observedAdmissionId names the content that the writer last saw. If the file has changed since,
  // the write becomes a conflict.
  const write = async (nodeId: string, observedAdmissionId: string, text: string) =>
    files.applyEdits({
      context: { repository, branchId, request: retry(), message: "Write" },
      edits: [
        {
          edit: {
            case: "writeFile",
            value: {
              node: { ref: { case: "nodeId", value: nodeId } },
              observedAdmissionId,
              content: { case: "uploadId", value: await upload(Buffer.from(text)) },
            },
          },
        },
      ],
    });
  // Creates and fills the file in one batch. The new file has no node id yet, so the second edit
  // points to the first by its index, 0. There is no earlier content to name as observed.
  const create = async (name: string, text: string) => {
    const { nodeId } = await resolve("/");
    const value = await upload(Buffer.from(text));
    await files.applyEdits({
      context: { repository, branchId, request: retry(), message: `Upload ${name}` },
      edits: [
        {
          edit: { case: "createFile", value: { parent: { ref: { case: "nodeId", value: nodeId } }, name } },
        },
        {
          edit: {
            case: "writeFile",
            value: {
              node: { ref: { case: "createdIndex", value: 0 } },
              content: { case: "uploadId", value },
            },
          },
        },
      ],
    });
    // The edits are applied by now, so resolving the name gives the node id and the admission id
    // that later writes need.
    return resolve(name);
  };
  // Reads in two steps: openRead gives an address, which is then fetched without the sign-in
  // token.
  const text = async (nodeId: string, at = selector as Parameters<typeof files.openRead>[0]["selector"]) => {
    const { downloadUrl } = await files.openRead({ repository, selector: at, nodeId });
    return (await fetch(downloadUrl)).text();
  };
  return {
    token,
    repository,
    libraryRepositoryId,
    branchId,
    files,
    versions,
    upload,
    resolve,
    create,
    write,
    text,
    selector,
  };
}

test("a file is written, read in ranges, and still readable as it was", async () => {
  const { create, write, text, files, versions, repository, selector } = await openFiles();
  const node = await create("plan.txt", "first words");
  await write(node.nodeId, node.selection!.admissionId, "second words");
  expect(await text(node.nodeId)).toBe("second words");

  const { revisions } = await versions.listHistory({ repository, selector, nodeId: node.nodeId });
  // The newest revision comes first, so the upload is at index 1.
  expect(revisions.map((one) => one.message)).toEqual(["Write", "Upload plan.txt"]);
  const earlier = { at: { case: "revisionId" as const, value: revisions[1]!.revisionId } };
  expect(await text(node.nodeId, earlier)).toBe("first words");
  const lost = { at: { case: "revisionId" as const, value: "0".repeat(32) } };
  const failure = await failureOf(files.openRead({ repository, selector: lost, nodeId: node.nodeId }));
  expect([failure.code, failure.rawMessage]).toEqual([Code.NotFound, "NOT_FOUND: not found: revision"]);

  const { downloadUrl } = await files.openRead({ repository, selector, nodeId: node.nodeId });
  // "second words" has 12 bytes. Starting at byte 7 leaves "words", bytes 7 to 11. The origin is
  // sent to see it returned in the header checked below.
  const part = await fetch(downloadUrl, { headers: { range: "bytes=7-", origin: "app://zumo" } });
  expect([part.status, part.headers.get("content-range"), await part.text()]).toEqual([
    206,
    "bytes 7-11/12",
    "words",
  ]);
  expect(part.headers.get("access-control-allow-origin")).toBe("app://zumo");
  // Two hours pass in the cloud without any waiting here. The address that worked a moment ago is
  // then refused, so an address for reading has a limited life.
  running.pass(2 * 60 * 60_000);
  expect((await fetch(downloadUrl)).status).toBe(403);
  expect((await fetch(downloadUrl.replace(node.selection!.admissionId, "0".repeat(32)))).status).toBe(403);
});

test("a write over somebody else's change keeps both versions until one is chosen", async () => {
  const { create, write, text, versions, repository, branchId, selector } = await openFiles();
  const { nodeId, selection } = await create("draft.txt", "original");
  // Both writes name the admission id from the creation. For the first it is still current; for
  // the second it is out of date.
  await write(nodeId, selection!.admissionId, "theirs");
  const { result } = await write(nodeId, selection!.admissionId, "mine");
  expect(result!.outcome).toBe(EditOutcome.COMMITTED_WITH_CONFLICT);
  // The conflicting write is committed but doesn't replace what is read: "mine" is kept as an
  // alternative until somebody chooses.
  expect(await text(nodeId)).toBe("theirs");

  const { conflicts } = await versions.getConflicts({ repository, selector, nodeId });
  const { conflictId } = conflicts[0]!;
  // Alternative 1 is "mine", as the last check shows. Alternative 0, the text that was read until
  // now, is kept as a file of its own under the given name.
  const resolutions = [
    { conflictId, chooseAlternative: 1, keepBoth: { alternative: 0, name: "draft (conflict 1).txt" } },
  ];
  // Made once outside the function, so that both calls carry the same request id.
  const request = retry();
  const choose = () => versions.resolveConflicts({ repository, branchId, request, resolutions, message: "" });
  await choose();
  // The same request again changes nothing; a new one finds the conflict gone.
  await choose();
  const late = versions.resolveConflicts({ repository, branchId, request: retry(), resolutions });
  expect((await failureOf(late)).code).toBe(Code.NotFound);
  expect(await text(nodeId)).toBe("mine");
});

test("a batch is applied whole or not at all", async () => {
  const { create, files, resolve, repository, branchId } = await openFiles();
  await create("taken.txt", "here");
  const parent = { ref: { case: "nodeId" as const, value: (await resolve("/")).nodeId } };
  // The folder alone could be created, but the file's name is taken. The folder comes first in the
  // batch so that the check below can tell whether it was undone.
  const failure = await failureOf(
    files.applyEdits({
      context: { repository, branchId, request: retry() },
      edits: [
        { edit: { case: "createDirectory", value: { parent, name: "New" } } },
        { edit: { case: "createFile", value: { parent, name: "taken.txt" } } },
      ],
    }),
  );
  expect(failure.code).toBe(Code.AlreadyExists);
  expect((await failureOf(resolve("New"))).code).toBe(Code.NotFound);
});

test("an upload can't be used before all its parts have arrived", async () => {
  const { files, repository, branchId } = await openFiles();
  // Announces the digest of "never sent", which is 10 bytes long. The body sent below also has 10
  // bytes, so its length doesn't give it away; its digest differs.
  const chunks = [{ digest: createHash("sha256").update("never sent").digest("hex"), length: 10n }];
  const { uploads } = await files.beginUploads({
    repository,
    branchId,
    request: retry(),
    manifests: [{ totalLength: 10n, chunks }],
  });
  const { upload, parts } = uploads[0]!;
  const forged = await fetch(parts[0]!.uploadUrl, { method: "PUT", body: "other text" });
  expect(forged.status).toBe(400);
  const content = { case: "uploadId" as const, value: upload!.admissionId };
  const failure = await failureOf(
    files.createAttachment({ repository, request: retry(), name: "a.txt", content }),
  );
  // The refused part isn't counted, hence 0 parts for this upload.
  expect(failure.rawMessage).toBe(`UPLOAD_INCOMPLETE: upload=${upload!.admissionId} parts=0`);
});

test("a deleted folder comes back with its files, beside what took its place", async () => {
  const { files, versions, resolve, create, repository, branchId } = await openFiles();
  const folder = await resolve("Kiln & Co");
  await files.applyEdits({
    context: { repository, branchId, request: retry(), message: "Delete" },
    edits: [{ edit: { case: "delete", value: { nodeId: folder.nodeId, recursive: true } } }],
  });
  // Takes the folder's old name, so that the recovery has to find another.
  await create("Kiln & Co", "a file of the same name");
  const { entries } = await versions.listDeleted({ repository, branchId, pageSize: 1000 });
  // A deleted entry is named by its node id together with the time it was deleted.
  const records = entries.map(({ deletedAtNs, entry }) => ({ deletedAtNs, nodeId: entry!.nodeId }));
  const { recoveries } = await versions.recover({ repository, branchId, request: retry(), records });
  // The folder gets a 2 after its name, while the file that took its place stays as it is.
  expect(recoveries[0]).toMatchObject({ outcome: RecoverOutcome.RENAMED, path: "Kiln & Co 2" });
  // The folder keeps its node id under the new name, and its files still hang on it.
  expect((await resolve("Kiln & Co 2/Brief.md")).parentNodeId).toBe(folder.nodeId);
  expect((await versions.listDeleted({ repository, branchId })).entries).toEqual([]);
});

test("nobody reads another's own files, and members can't change the Library", async () => {
  const [maya, priya] = [await openFiles(), await openFiles("priya@tidewater.example")];
  const { repository } = maya;
  // A repository that the person can't read is reported as not found, not as forbidden. The
  // Library can be read, as listing its branches shows, so there the refusal is PermissionDenied.
  expect((await failureOf(priya.versions.listBranches({ repository }))).code).toBe(Code.NotFound);
  const library = { workspaceId, repoId: priya.libraryRepositoryId };
  const { defaultBranchId } = await priya.versions.listBranches({ repository: library });
  // Even a batch without edits is refused, so the right to change is checked whatever the batch
  // holds.
  const edit = { context: { repository: library, branchId: defaultBranchId, request: retry() }, edits: [] };
  expect((await failureOf(priya.files.applyEdits(edit))).code).toBe(Code.PermissionDenied);
});

test("a follower hears of changes at once, resumes where it was, and may have to start afresh", async () => {
  const { create, token, repository } = await openFiles();
  const events = clientOf(EventService, running.origin, token);
  const watch = (afterSeq: bigint) =>
    events.watchRepository({ repository, afterSeq })[Symbol.asyncIterator]();
  // The largest 64-bit number is after every event, so nothing earlier is replayed. The first
  // message has no events and tells the current place, from which a later watch can resume.
  const live = watch(2n ** 64n - 1n);
  const { caughtUpSeq, events: none } = await nextOf(live);
  expect(none).toEqual([]);
  await create("news.txt", "news");
  const heard: string[] = [];
  // One change may be spread over several messages, so this reads on until the expected kind turns
  // up.
  while (!heard.includes("NodeChanged"))
    heard.push(...(await nextOf(live)).events.map((event) => event.kind));
  // A second watch from the earlier place gets the events it missed.
  expect((await nextOf(watch(caughtUpSeq))).events.map((event) => event.kind)).toContain("RevisionCreated");

  // Makes the cloud forget its past events. The place from before can't be resumed then, and the
  // follower is told so instead of silently missing changes.
  await fetch(`${running.origin}/dev/streams`, { method: "POST", body: JSON.stringify({ forget: true }) });
  expect((await failureOf(nextOf(watch(caughtUpSeq)))).rawMessage).toMatch(/^RESYNC_REQUIRED/);
});

test("a picture gets its thumbnail in the background", async () => {
  const { create, files, token, repository } = await openFiles();
  const events = clientOf(EventService, running.origin, token);
  const stream = events.watchRepository({ repository, afterSeq: 2n ** 64n - 1n });
  const live = stream[Symbol.asyncIterator]();
  // Waits for the first message before creating the picture, so the stream is already open when
  // the thumbnail is announced.
  await nextOf(live);
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20"/></svg>';
  const { selection } = await create("box.svg", svg);
  const contentIds = [selection!.contentId];
  // Reads past messages about other changes. Without an announcement the loop would end only with
  // the test's time limit.
  while (!(await nextOf(live)).thumbnailsReady);
  const { thumbnails, token: mediaToken } = await files.getThumbnails({ repository, contentIds });
  expect(thumbnails[0]).toMatchObject({ status: RenditionStatus.READY, imageWidth: 40, imageHeight: 20 });
  // The address alone is refused. It needs the media token that came in the same answer, added as
  // a query parameter.
  const address = new URL(thumbnails[0]!.url, running.origin);
  expect((await fetch(address)).status).toBe(403);
  address.searchParams.set("token", mediaToken);
  expect((await fetch(address)).headers.get("content-type")).toBe("image/webp");
});

/**
 * Dashes and gaps of 0.01 along 9000 units make 450,000 dashes per line. Repeated 5000 times
 * below, a small file asks for over two billion.
 */
const svgLine = '<path stroke="red" stroke-dasharray=".01" d="M0 0H9000"/>';

test.each([
  [
    "heavy.svg",
    `<svg xmlns="http://www.w3.org/2000/svg" width="2000" height="2000">${svgLine.repeat(5000)}</svg>`,
  ],
  ["heavy.pdf", endlessPdf],
])("a drawing that takes minutes holds up nobody, and has no thumbnail: %s", async (name, content) => {
  const { create, files, repository } = await openFiles();
  const { selection } = await create(name, content);
  const contentIds = [selection!.contentId];
  const thumbnailNow = async () => (await files.getThumbnails({ repository, contentIds })).thumbnails[0];
  // The call returns while the drawing is still going on, which shows that it doesn't wait for it.
  expect(await thumbnailNow()).toMatchObject({ status: RenditionStatus.PENDING });
  // The state still has to leave PENDING, or a client would ask forever. READY without an address
  // says that no thumbnail will come.
  await expect.poll(thumbnailNow).toMatchObject({ status: RenditionStatus.READY, url: "" });
});

test("a workspace lists the places that a person may read", async () => {
  const { token } = await openFiles("priya@tidewater.example");
  const { repositories } = await clientOf(RepositoryService, running.origin, token).listRepositories({
    workspaceId,
  });
  // The Library, their own, and that of their Space.
  expect(repositories.map((one) => one.labels)).toEqual([["library"], [], []]);
});

test("a repeated request attaches nothing twice, also after a restart", async () => {
  const { token, repository, branchId, upload } = await openFiles();
  const value = await upload(Buffer.from("a cup"));
  // Holds one request id for both calls of attached, so the second is a repeat of the first.
  const attach = { repository, branchId, request: retry(), name: "cup.txt" };
  const content = { case: "uploadId" as const, value };
  // Builds a new client on each call, so that running.origin is read again after the restart.
  const attached = () =>
    clientOf(FileService, running.origin, token).createAttachment({ ...attach, content });
  const first = await attached();
  expect(first.path).toBe("/Attachments/cup.txt");
  await running.restart();
  // The repeat gets the first answer back, so what was done for a request id has to outlast the
  // restart.
  expect(await attached()).toEqual(first);
  // The new request comes after the spread and so replaces the old one. With the same name and
  // upload it now makes a second file: the request id decides what is a repeat, not the content.
  const { path } = await clientOf(FileService, running.origin, token).createAttachment({
    ...attach,
    content,
    request: retry(),
  });
  expect(path).toBe("/Attachments/cup 2.txt");
});
