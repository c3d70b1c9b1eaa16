/*
 * Answers file requests over the repositories kept in the cloud's shared state. Each call first
 * finds its repository through repositoryFor, asking for "writer" where uploads or files are to
 * change. Reads then pick a tree with the selector, and looking at files can start their previews.
 * Uploads begin with an admission and its first signed parts, go on with further parts, and end in
 * an edit or attachment that refers to the admission. Edits, attachments and new uploads run
 * inside once, keyed by the repository and the request.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { composedName } from "~/packages/agreed/composed-name.ts";
import { picturesAtOnce } from "~/packages/agreed/limits.ts";
import type { EditResultSchema } from "~/packages/api/gen/zumo/zmfs/v1/edit_pb.ts";
import {
  EditOutcome,
  RenditionProblem,
  RenditionStatus,
  type ThumbnailRecordSchema,
  type UploadPartSchema,
  type ZmfsNodeSchema,
} from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import {
  ApplyEditsResponseSchema,
  BeginUploadsResponseSchema,
  CreateAttachmentResponseSchema,
  type FileService,
  type UploadHandle,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import type { Cloud } from "../cloud.ts";
import { signedAddress } from "../files/addresses.ts";
import { admit, hasChunk } from "../files/contents.ts";
import { applyEdits, type EditsResult, readyAdmission } from "../files/edits.ts";
import { nodeMessage } from "../files/messages.ts";
import { preparePreview } from "../files/previews.ts";
import { nodeIn, read } from "../files/reading.ts";
import { commit, fileId, nanoseconds, repositoryFor } from "../files/repositories.ts";
import { once } from "../files/retries.ts";
import { checkRoom } from "../files/storage.ts";
import { byName, childNamed, childrenOf, freeName, nodeAtPath, type Tree, treeAt } from "../files/tree.ts";
import { mediaToken } from "../media-token.ts";
import { pageOf } from "../paging.ts";
import type { AdmissionRecord, NodeRecord, RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

const attachmentsFolder = "Attachments";
/** A first answer signs this many parts; the app asks for the others. */
const signedAtOnce = 64;

/**
 * resultMessage looks outcomes up here by their internal name, so a new outcome in EditsResult
 * needs an entry.
 */
const outcomes = {
  committed: EditOutcome.COMMITTED,
  conflict: EditOutcome.COMMITTED_WITH_CONFLICT,
  no_change: EditOutcome.NO_CHANGE,
} as const;

/**
 * thumbnailMessage indexes this with the problem of a finished preview; a problem without an entry
 * would be sent as undefined.
 */
const problems = {
  "": RenditionProblem.UNSPECIFIED,
  locked: RenditionProblem.LOCKED,
  too_large: RenditionProblem.TOO_LARGE,
  unreadable: RenditionProblem.UNREADABLE,
} as const;

export function fileService(cloud: Cloud): ServiceImpl<typeof FileService> {
  const { state } = cloud;
  return {
    // The path is followed from the root in the tree that the selector picks, and the answer names
    // the revision that was read.
    resolvePath({ repository: ref, selector, path }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      const reading = read(repository, selector);
      const node = nodeAtPath(reading.tree, repository.rootId, path);
      if (!node) throw refusal(Code.NotFound, "This file is no longer available.");
      drawMissing(cloud, repository, [node]);
      return {
        entry: entryMessage(cloud, repository, reading.tree, node),
        selectedRevisionId: reading.revisionId,
      };
    },

    // Unlike resolvePath and listDirectory, this starts no previews.
    stat({ repository: ref, selector, nodeId }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      const reading = read(repository, selector);
      return { entry: entryMessage(cloud, repository, reading.tree, nodeIn(reading, nodeId)) };
    },

    listDirectory({ repository: ref, selector, directoryNodeId, pageSize, pageToken }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      const reading = read(repository, selector);
      const folder = nodeIn(reading, directoryNodeId);
      // Sorting comes before paging, because pageOf cuts the list it is given and a page only
      // makes sense in a fixed order.
      const children = childrenOf(reading.tree, folder.id).toSorted(byName);
      const { page, nextPageToken } = pageOf(children, pageSize, pageToken, (node) => node.id);
      // Only this page is drawn, so opening a large folder doesn't start previews for everything
      // in it.
      drawMissing(cloud, repository, page);
      return {
        entries: page.map((node) => entryMessage(cloud, repository, reading.tree, node)),
        nextPageToken,
        selectedRevisionId: reading.revisionId,
      };
    },

    openRead({ repository: ref, selector, nodeId, download }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      const node = nodeIn(read(repository, selector), nodeId);
      const admission = state.admissions[node.admissionId];
      // This also catches a node whose admission isn't found, because undefined differs from
      // "ready".
      if (admission?.state !== "ready")
        throw refusal(Code.FailedPrecondition, `${node.name} has no content to read yet.`);
      // Encoding the name keeps a space or question mark in it from changing the address. The
      // download flag is added with "&", which relies on the signed address having a query
      // already.
      const { url } = signedAddress(cloud, `/bytes/files/${admission.id}/${encodeURIComponent(node.name)}`);
      return {
        downloadUrl: download ? `${url}&download` : url,
        length: BigInt(admission.length),
        chunks: admission.chunks.map(({ digest, length }) => ({ digest, length: BigInt(length) })),
        contentId: admission.contentId,
      };
    },

    applyEdits({ context: edit, edits }, context) {
      const { repository, caller } = repositoryFor(cloud, context, edit?.repository, "writer");
      // A request without its context stops here too, as its missing branch can't equal the
      // repository's. That is why the lines below read edit without a check.
      if (edit?.branchId !== repository.branchId)
        throw refusal(Code.NotFound, "These files are no longer available.");
      // The work stays in the callback so that once decides whether it runs. Anything moved out of
      // it would run on every call.
      return once(cloud, ApplyEditsResponseSchema, repository.id, edit.request, () => {
        const result = applyEdits(cloud, repository, caller.person.id, edit.message, edits);
        // This must follow applyEdits, as it looks for the admitted files in the tree and
        // conflicts that the edits leave behind.
        drawAdmitted(cloud, repository, result);
        return { result: resultMessage(result) };
      });
    },

    createAttachment({ repository: ref, request, name, content }, context) {
      const { repository, caller } = repositoryFor(cloud, context, ref, "writer");
      return once(cloud, CreateAttachmentResponseSchema, repository.id, request, () => {
        // The admission comes first because the new file's record carries its id. The attachment
        // function only works out the changes; nothing is stored in the tree before commit.
        const admissionId = readyAdmission(cloud, repository, content);
        const { changes, path } = attachment(cloud, repository, name, admissionId);
        commit(cloud, repository, caller.person.id, `Attach ${name}`, changes);
        // The file takes a free name, so there is no conflict to report and the outcome is fixed.
        const result: EditsResult = { outcome: "committed", admissionIds: [admissionId] };
        drawAdmitted(cloud, repository, result);
        return { path, result: resultMessage(result) };
      });
    },

    beginUploads({ repository: ref, request, manifests }, context) {
      const { repository } = repositoryFor(cloud, context, ref, "writer");
      return once(cloud, BeginUploadsResponseSchema, repository.id, request, () => {
        // The files are summed and checked together before the first is admitted, so a refusal
        // leaves none of them behind. Three files of 400 bytes are checked once as 1200, not three
        // times as 400.
        checkRoom(
          cloud,
          repository,
          manifests.reduce((sum, one) => sum + Number(one.totalLength), 0),
        );
        return {
          uploads: manifests.map((manifest) => {
            const admission = admit(cloud, repository, manifest);
            // With 200 chunks this gives indexes 0 to 63, and the app gets 64 to 199 through
            // prepareParts. A file of three chunks gets all its parts at once.
            const indexes = admission.chunks.slice(0, signedAtOnce).map((_, index) => index);
            return {
              upload: { admissionId: admission.id, sessionEpoch: 1n, repository: ref },
              parts: indexes.map((index) => partMessage(cloud, admission, index)),
            };
          }),
        };
      });
    },

    // Signs the parts asked for and, of those the app lists as stored, returns the ones whose
    // chunks aren't held, so it can send them again. An index out of range in partIndexes refuses
    // the whole call.
    prepareParts({ upload, partIndexes, stored }, context) {
      const { repository } = repositoryFor(cloud, context, upload?.repository, "writer");
      const admission = uploadIn(cloud, repository, upload);
      return {
        parts: partIndexes.map((index) => partMessage(cloud, admission, index)),
        missing: stored.filter((index) => !hasChunk(cloud, admission.chunks[index]?.digest ?? "")),
      };
    },

    cancelUpload({ upload }, context) {
      const { repository } = repositoryFor(cloud, context, upload?.repository, "writer");
      const admission = uploadIn(cloud, repository, upload);
      // A ready admission keeps its state, since files may already refer to it. Once cancelled,
      // uploadIn no longer finds the upload, so cancelling again is refused as not found.
      if (admission.state === "pending") admission.state = "cancelled";
      cloud.changed();
      return {};
    },

    getThumbnails({ repository: ref, contentIds }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      if (contentIds.length > picturesAtOnce)
        throw refusal(Code.InvalidArgument, `Ask for at most ${picturesAtOnce} pictures at once.`);
      // Previews are kept by content id for all repositories together. This set limits the answer
      // to content admitted to this one; any other id is answered as having no picture.
      const held = new Set(
        Object.values(state.admissions)
          .filter((one) => one.repositoryId === repository.id)
          .map((one) => one.contentId),
      );
      // Only content that has no preview record yet is looked for, so the tree isn't walked when
      // every picture is known.
      const wanted = new Set(contentIds.filter((id) => held.has(id) && !(id in state.previews)));
      if (wanted.size > 0)
        drawMissing(
          cloud,
          repository,
          [...treeAt(repository).values()].filter((node) =>
            wanted.has(state.admissions[node.admissionId]?.contentId ?? ""),
          ),
        );
      // The answer has one entry for each id asked for, in the same order, with repeated ids
      // repeated.
      return {
        thumbnails: contentIds.map((contentId) =>
          held.has(contentId)
            ? thumbnailMessage(cloud, contentId)
            : { contentId, status: RenditionStatus.NONE },
        ),
        token: mediaToken(cloud),
      };
    },
  };
}

/** A file as it is listed, which also tells whether its versions wait for a choice. */
function entryMessage(
  cloud: Cloud,
  repository: RepositoryRecord,
  tree: Tree,
  node: NodeRecord,
): MessageInitShape<typeof ZmfsNodeSchema> {
  // Conflicts come from the repository as it is now, even when the tree belongs to an older
  // revision.
  const conflicted = repository.conflicts.some(({ nodeId }) => nodeId === node.id);
  return { ...nodeMessage(cloud, node, tree), conflicted };
}

/** Puts an attachment into its folder, which is made when the first one comes, under a name that is free. */
function attachment(cloud: Cloud, repository: RepositoryRecord, name: string, admissionId: string) {
  const tree = treeAt(repository);
  const mtimeNs = nanoseconds(cloud.now());
  // A new folder is only a record at this point. It gets its id here because the file below needs
  // it as its parent.
  const folder = childNamed(tree, repository.rootId, attachmentsFolder) ?? {
    id: fileId(),
    parentId: repository.rootId,
    kind: "directory",
    name: attachmentsFolder,
    mtimeNs,
    admissionId: "",
  };
  // A slash would split the path in two, so "a/b.png" becomes "a-b.png". A name with nothing left
  // in it becomes "Attachment".
  const plain = composedName(name).replace(/[/\0]/g, "-") || "Attachment";
  // Array.from splits by code point, so the cut can't halve an emoji made of two UTF-16 units. A
  // name of 150 letters keeps its first 99, the ellipsis and its last 20, which makes 120.
  const letters = Array.from(plain);
  // The end tells what kind of file it is.
  const clean = letters.length > 120 ? [...letters.slice(0, 99), "…", ...letters.slice(-20)].join("") : plain;
  const file: NodeRecord = {
    id: fileId(),
    parentId: folder.id,
    kind: "file",
    name: freeName(tree, folder.id, clean),
    mtimeNs,
    admissionId,
  };
  const changes: Record<string, NodeRecord> = { [file.id]: file };
  // The folder is committed together with its first file; one that the tree has already is left
  // untouched.
  if (!tree.has(folder.id)) changes[folder.id] = folder;
  // The path uses the name that was given in the end, which may differ from the one asked for.
  return { changes, path: `/${attachmentsFolder}/${file.name}` };
}

/**
 * Starts previews for the files that hold the given admissions. Alternatives in a conflict aren't
 * taken from the tree, so they are added to the search, without the null ones.
 */
function drawAdmitted(cloud: Cloud, repository: RepositoryRecord, { admissionIds }: EditsResult): void {
  const waiting = repository.conflicts.flatMap(({ alternatives }) => alternatives);
  const nodes = [...treeAt(repository).values(), ...waiting.filter((node) => node !== null)];
  drawMissing(
    cloud,
    repository,
    nodes.filter((node) => admissionIds.includes(node.admissionId)),
  );
}

/** Previews are drawn when their files are first looked at. */
function drawMissing(cloud: Cloud, repository: RepositoryRecord, nodes: readonly NodeRecord[]): void {
  for (const { admissionId, name } of nodes) {
    const admission = cloud.state.admissions[admissionId];
    // Files still uploading are passed over without an error, and a later look can draw them.
    if (admission?.state === "ready") preparePreview(cloud, repository, admission, name);
  }
}

function resultMessage({ outcome, admissionIds }: EditsResult): MessageInitShape<typeof EditResultSchema> {
  return {
    outcome: outcomes[outcome],
    admitted: admissionIds.map((admissionId) => ({ admissionId })),
  };
}

/**
 * Finds the admission that an upload handle names. An unknown one, one of another repository and a
 * cancelled one all get the same answer, so a caller can't tell them apart.
 */
function uploadIn(
  cloud: Cloud,
  repository: RepositoryRecord,
  upload: UploadHandle | undefined,
): AdmissionRecord {
  const admission = cloud.state.admissions[upload?.admissionId ?? ""];
  if (admission?.repositoryId !== repository.id || admission.state === "cancelled")
    throw refusal(Code.NotFound, "This upload has ended. Try again.");
  return admission;
}

function partMessage(
  cloud: Cloud,
  admission: AdmissionRecord,
  index: number,
): MessageInitShape<typeof UploadPartSchema> {
  // An index that is negative or past the last chunk finds nothing and is refused.
  const chunk = admission.chunks[index];
  if (!chunk) throw refusal(Code.InvalidArgument, "This file has no such part.");
  // Each part has its own signed address, made from the admission and the index. The if-none-match
  // header is HTTP's way of asking to write only where nothing exists yet.
  const { url, expiresAtNs } = signedAddress(cloud, `/bytes/parts/${admission.id}/${index}`);
  return {
    index,
    length: BigInt(chunk.length),
    reused: hasChunk(cloud, chunk.digest),
    uploadUrl: url,
    uploadHeaders: { "if-none-match": "*" },
    expiresAtNs,
  };
}

function thumbnailMessage(cloud: Cloud, contentId: string): MessageInitShape<typeof ThumbnailRecordSchema> {
  const preview = cloud.state.previews[contentId];
  // No record and a record in state "none" look the same to the app.
  if (!preview || preview.state === "none") return { contentId, status: RenditionStatus.NONE };
  if (preview.state === "pending") return { contentId, status: RenditionStatus.PENDING };
  // Each address is sent only when the preview has that picture. The expiry is an hour ahead,
  // turned from milliseconds into nanoseconds: a clock at 1,000 gives 3,601,000 ms, then
  // 3,601,000,000,000 ns. The last step uses BigInt because present-day times in nanoseconds
  // exceed what a number holds exactly.
  const address = (extension: string) => `/api/previews/${contentId}.${extension}`;
  return {
    contentId,
    status: RenditionStatus.READY,
    url: preview.thumbhash ? address("webp") : "",
    renditionUrl: preview.rendition ? address(preview.rendition) : "",
    renditionBytes: BigInt(preview.renditionBytes),
    problem: problems[preview.problem],
    pages: preview.pages,
    thumbhash: Buffer.from(preview.thumbhash, "base64"),
    imageWidth: preview.width,
    imageHeight: preview.height,
    expiresAtNs: BigInt(cloud.now() + 60 * 60_000) * 1_000_000n,
  };
}
