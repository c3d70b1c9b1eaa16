/** Anything that makes one query differ from another. 64-bit numbers go in as text. */
type Part = string | number | boolean | null | undefined | readonly string[];

/**
 * Every key of the cache. A key with fewer elements reaches all longer keys that begin with it,
 * so the first elements are what people invalidate by.
 */
export const queryKeys = {
  // `refetchBehindSession` leaves out every query whose first element is this one, and then waits
  // for this key alone. Another key that began with the same name would be left out too, and then
  // fetched with the session.
  auth: () => ["session"] as const,
  devices: () => ["devices"] as const,
  localAgents: () => ["local-agents"] as const,
  appInfo: () => ["app-info"] as const,
  inbox: () => ["inbox"] as const,
  // One of the three keys that are read anew after a refusal. A refused query whose key begins
  // with the same name doesn't set that off, which keeps a refusal from repeating itself.
  organizations: () => ["organizations"] as const,
  workspaces: () => ["workspaces"] as const,
  completeOnboarding: () => ["complete-onboarding"] as const,
  looks: () => ["looks"] as const,
  personalities: () => ["personalities"] as const,
  kitFonts: () => ["kit-fonts"] as const,

  // Properties are sorted before the key is hashed, so their order makes no difference. As a
  // filter, an object with fewer properties also reaches those that have more.
  authorizationRequest: (params: object) => ["authorization-request", params] as const,
  invitationLink: (code: Part) => ["invitation-link", code] as const,
  // Elements are compared whole, so neither `people()` nor `organizations()` reaches this key, and
  // a refusal doesn't refresh it.
  organizationPeople: (organization: Part) => ["organization-people", organization] as const,
  storageUsage: (organization: Part) => ["storage-usage", organization] as const,
  providerKeys: (organization: Part) => ["provider-keys", organization] as const,
  providers: (organization: Part) => ["providers", organization] as const,
  apiGrants: (organization: Part) => ["api-grants", organization] as const,
  connections: (organization: Part) => ["connections", organization] as const,
  networkGrants: (organization: Part) => ["network-grants", organization] as const,
  features: (organization: Part) => ["features", organization] as const,
  billing: (organization: Part) => ["billing", organization] as const,
  // `undefined` is no wildcard: as a filter it doesn't match a placement that is set. In the hash,
  // however, `undefined` and `null` come out the same, so the two share one cache entry.
  offering: (organization: Part, placement: Part, ...more: readonly Part[]) =>
    ["offering", organization, placement, ...more] as const,
  // With the organization alone this is a prefix: `wallet("a")` also reaches `wallet("a", "b")`,
  // but not `wallet("c")`.
  wallet: (organization: Part, ...more: readonly Part[]) => ["wallet", organization, ...more] as const,
  computers: (organization: Part, ...more: readonly Part[]) => ["computers", organization, ...more] as const,

  // Has to work without arguments, since a refusal invalidates the bare name and so reaches every
  // longer key under it.
  people: (...more: readonly Part[]) => ["people", ...more] as const,
  spaces: (workspace: Part) => ["spaces", workspace] as const,
  spaceChat: (workspace: Part, space: Part) => ["space-chat", workspace, space] as const,
  mainSession: (workspace: Part) => ["main-session", workspace] as const,
  threads: (workspace: Part) => ["threads", workspace] as const,
  // A first element of its own keeps it out of reach when `threads` is invalidated.
  threadsWatch: (workspace: Part) => ["threads-watch", workspace] as const,
  // Invalidating this leaves the entries, the earlier and live parts and the presented ones alone:
  // their keys begin with other names, so each has to be invalidated by its own.
  thread: (workspace: Part, session: Part) => ["thread", workspace, session] as const,
  threadEntries: (workspace: Part, session: Part) => ["thread-entries", workspace, session] as const,
  threadEarlier: (workspace: Part, session: Part) => ["thread-earlier", workspace, session] as const,
  threadLive: (workspace: Part, session: Part) => ["thread-live", workspace, session] as const,
  threadPresented: (workspace: Part, session: Part) => ["thread-presented", workspace, session] as const,
  taskParts: (workspace: Part, session: Part, time: Part) =>
    ["task-parts", workspace, session, time] as const,
  skillLibrary: (workspace: Part, scope: Part) => ["skill-library", workspace, scope] as const,
  chatSkills: (workspace: Part, session: Part) => ["chat-skills", workspace, session] as const,
  memoryChanges: (workspace: Part, session: Part) => ["memory-changes", workspace, session] as const,

  zmfsRepositories: (workspace: Part) => ["zmfs-repositories", workspace] as const,
  // Begins with the repository, so a filter by workspace can't reach it; the same goes for the
  // other keys here that take a repository first.
  projectBranch: (repository: Part) => ["project-branch", repository] as const,
  projectRepository: (repository: Part) => ["project-repository", repository] as const,
  projectHistory: (repository: Part, ...more: readonly Part[]) =>
    ["project-history", repository, ...more] as const,
  projectFileHistory: (repository: Part, ...more: readonly Part[]) =>
    ["project-file-history", repository, ...more] as const,
  projectPreview: (repository: Part, content: Part, path: Part) =>
    ["project-preview", repository, content, path] as const,
  recentlyDeleted: (repository: Part, ...more: readonly Part[]) =>
    ["recently-deleted", repository, ...more] as const,
  zmfsConflicts: (repository: Part, ...more: readonly Part[]) =>
    ["zmfs-conflicts", repository, ...more] as const,
  zmfsThumbnail: (repository: Part, ...more: readonly Part[]) =>
    ["zmfs-thumbnail", repository, ...more] as const,
  directory: (workspace: Part, ...more: readonly Part[]) => ["directory", workspace, ...more] as const,
  files: (workspace: Part, ...more: readonly Part[]) => ["files", workspace, ...more] as const,
  fileContext: (workspace: Part, ...more: readonly Part[]) => ["file-context", workspace, ...more] as const,
  contextFile: (workspace: Part, ...more: readonly Part[]) => ["context-file", workspace, ...more] as const,
  indexStatus: (workspace: Part, ...more: readonly Part[]) => ["index-status", workspace, ...more] as const,
  linkFile: (repository: Part, path: Part, node: Part) => ["link-file", repository, path, node] as const,
  // The types fix neither the number nor the order of the parts, so callers must agree on them. A
  // list among the parts is matched by its beginning as well: `["a"]` reaches `["a", "b"]`.
  repositoryFiles: (...more: readonly Part[]) => ["repository-files", ...more] as const,
  repositoryMedia: (...more: readonly Part[]) => ["repository-media", ...more] as const,
  repositoryMediaFile: (repository: Part, branch: Part, path: Part) =>
    ["repository-media-file", repository, branch, path] as const,

  // Holds nothing but the content, so whoever asks for the same content shares one entry, wherever
  // it is shown.
  textStart: (content: Part) => ["text-start", content] as const,
  modelFile: (version: Part) => ["model-file", version] as const,
  draftThumbnail: (draft: Part) => ["draft-thumbnail", draft] as const,
  presentedRead: (workspace: Part, ...more: readonly Part[]) =>
    ["presented-read", workspace, ...more] as const,
  // The default fills the fourth element, so leaving out the revision names a single query and not
  // all revisions of the path.
  soundPeaks: (repository: Part, path: Part, revision: Part = "") =>
    ["sound-peaks", repository, path, revision] as const,
  /** A rendition's address carries a token that changes; the file behind it stays the same. */
  rendition: (address: string) => ["rendition", address.split("?", 1)[0]] as const,

  apps: (workspace: Part, repository: Part) => ["apps", workspace, repository] as const,
  agentKit: (kind: Part) => ["agent-kit", kind] as const,
  agentCSS: (bare: Part) => ["agent-css", bare] as const,
  // Reaches the longer keys under `motion` for this path, but not the `motion-…` families below,
  // which have first elements of their own.
  motion: (workspace: Part, path: Part, ...more: readonly Part[]) =>
    ["motion", workspace, path, ...more] as const,
  motionChanges: (repository: Part, path: Part) => ["motion-changes", repository, path] as const,
  motionFile: (repository: Part, path: Part) => ["motion-file", repository, path] as const,
  motionFrame: (workspace: Part, content: Part) => ["motion-frame", workspace, content] as const,
  // Another revision is another entry, so a page that is already cached is never overwritten by a
  // newer one. To reach all revisions, a filter must end after the path, which this function can't
  // produce.
  motionPage: (workspace: Part, path: Part, revision: Part) =>
    ["motion-page", workspace, path, revision] as const,
  motionStoryboard: (workspace: Part, path: Part, revision: Part) =>
    ["motion-storyboard", workspace, path, revision] as const,
  motionMusic: (workspace: Part, path: Part, revision: Part) =>
    ["motion-music", workspace, path, revision] as const,
};
