export type Role = "admin" | "member";

export interface PersonRecord {
  readonly id: string;
  readonly email: string;
  name: string;
  imageId: string;
  restricted: boolean;
  needsOnboarding: boolean;
  needsIntroduction: boolean;
}

/** A signed-in device. Only the token's digest is kept. */
export interface SignInRecord {
  readonly id: string;
  readonly tokenDigest: string;
  readonly personId: string;
  readonly client: "browser" | "desktop" | "ios" | "cli";
  readonly operatingSystem: string;
  readonly browser: string;
  readonly model: string;
  readonly signedInAt: number;
  lastUsedAt: number;
  organizationId: string;
  workspaceId: string;
}

export interface CodeRecord {
  readonly challenge: string;
  readonly email: string;
  readonly code: string;
  readonly sentAt: number;
  tries: number;
  used: boolean;
}

export interface BrowserSignInRecord {
  readonly id: string;
  readonly provider: "google" | "apple";
  readonly redirectUri: string;
  readonly state: string;
  readonly codeChallenge: string;
  readonly startedAt: number;
  /** Set once the person chose an account on the provider's page. */
  code: string;
  email: string;
  used: boolean;
}

export interface OrganizationRecord {
  readonly id: string;
  name: string;
  slug: string;
  imageId: string;
  features: string[];
  memberLimit: number;
  commandInternet: "off" | "common" | "full";
  members: MemberRecord[];
  networkGrants: NetworkGrantRecord[];
  /** Outside services that an admin turned off. */
  disabledProviders?: string[];
  /** Keys for model providers, the first preferred. */
  providerKeys?: ProviderKeyRecord[];
  /** Sizes of cloud computers that an admin turned off. */
  disabledComputers?: string[];
}

export interface MemberRecord {
  readonly personId: string;
  role: Role;
  approvalMode: "auto" | "manual" | "allow_all";
  /** The person's profile in this organization; empty texts stand for the account's own. */
  name: string;
  imageId: string;
}

interface ProviderKeyRecord {
  readonly provider: string;
  readonly last4: string;
  /** The fields that are not secret. */
  readonly settings: Readonly<Record<string, string>>;
  /** The secrets as they came, which only a sealed key opens. */
  readonly sealed: string;
  readonly createdAt: number;
  readonly addedBy: string;
  readonly failedAt: number;
  readonly failure: string;
}

/** A host that commands may reach beyond the common ones. */
interface NetworkGrantRecord {
  readonly id: string;
  readonly host: string;
  /** Empty for the whole organization. */
  readonly spaceId: string;
  readonly grantedBy: string;
}

export interface InvitationRecord {
  readonly id: string;
  readonly organizationId: string;
  readonly email: string;
  readonly inviterId: string;
  readonly role: Role;
  readonly workspaceIds: readonly string[];
  /** Names the Spaces it opens; empty when none. */
  readonly spaces: string;
  readonly code: string;
  expiresAt: number;
}

export interface WorkspaceRecord {
  readonly id: string;
  readonly organizationId: string;
  name: string;
  imageId: string;
  agentName: string;
  agentAvatar: string;
  agentColor: string;
  /** Members of the organization who are not in the workspace. */
  excluded: string[];
}

export interface SpaceRecord {
  readonly id: string;
  readonly workspaceId: string;
  /** The request that made it. */
  readonly idempotencyKey: string;
  readonly createdBy: string;
  name: string;
  purpose: string;
  memberIds: string[];
  invitations: { readonly email: string; readonly expiresAt: number }[];
  archived: boolean;
}

/** Something that the agent remembered or forgot. */
export interface MemoryRecord {
  readonly callId: string;
  readonly sessionId: string;
  readonly turnId: string;
  /** The person of the chat, or its Space. */
  readonly ownerId: string;
  /** Words joined by hyphens. */
  readonly name: string;
  readonly description: string;
  readonly forgot: boolean;
  readonly createdAt: number;
  /** 0 while the change stands. */
  undoneAt: number;
}

/** A mail that the service would have sent. */
export interface MailRecord {
  readonly to: string;
  readonly subject: string;
  readonly text: string;
  readonly sentAt: number;
  /** A sign-in code, or the link of an invitation. */
  readonly code?: string;
  readonly link?: string;
}

export interface NotificationRecord {
  readonly id: string;
  readonly personId: string;
  /** Grows with every change of any notification. */
  change: number;
  state: "unread" | "seen" | "read" | "resolved" | "withdrawn";
  readonly kind: string;
  readonly title: string;
  readonly body: string;
  readonly link: string;
  /** It needs the person. */
  readonly badge: boolean;
  readonly createdAt: number;
  readonly threadKey: string;
  readonly sessionId: string;
  readonly workspaceId: string;
  /** The question, approval or invitation it is about. */
  readonly subjectId: string;
  readonly fields: Readonly<Record<string, string>>;
}

/** An install that shows notifications, and where its person is looking. */
export interface DeviceRecord {
  readonly id: string;
  personId: string;
  state: "foreground" | "background" | "active" | "idle" | "locked";
  sessionId: string;
  focused: boolean;
}

export interface FeedbackRecord {
  readonly requestId: string;
  readonly personId: string;
  readonly text: string;
  readonly sessionId: string;
  readonly diagnostics: Readonly<Record<string, string>>;
}

/**
 * The files of a place: a workspace's shared Library, a person's own, or a Space's.
 * All ids of files are 32 hexadecimal digits.
 */
export interface RepositoryRecord {
  readonly id: string;
  readonly workspaceId: string;
  readonly kind: "library" | "personal" | "space";
  /** The person of a personal repository, or the Space; empty for the Library. */
  readonly ownerId: string;
  /** The people of a Space. */
  memberIds: string[];
  readonly branchId: string;
  readonly rootId: string;
  /** The oldest first. */
  readonly revisions: RevisionRecord[];
  conflicts: ConflictRecord[];
  /** The newest changes, which streams resume from. */
  events: ChangeRecord[];
}

export interface RevisionRecord {
  readonly id: string;
  readonly message: string;
  readonly authorId: string;
  /** Later than that of every revision before it. */
  readonly createdAt: number;
  /** The nodes that this revision changed, by id; nothing for a removed one. */
  readonly changes: Readonly<Record<string, NodeRecord | null>>;
}

export interface NodeRecord {
  readonly id: string;
  readonly parentId: string;
  readonly kind: "file" | "directory";
  readonly name: string;
  /** Nanoseconds, which a number can't hold. */
  readonly mtimeNs: string;
  /** Empty for a folder and for a file without content. */
  readonly admissionId: string;
}

/** A file that changed in two places at once. */
export interface ConflictRecord {
  readonly id: string;
  readonly nodeId: string;
  readonly kind: "content" | "delete_edit";
  /** The first is the one the tree shows; nothing stands for the node's deletion. */
  readonly alternatives: readonly (NodeRecord | null)[];
}

export interface ChangeRecord {
  readonly seq: number;
  /** "ThumbnailsReady", or a kind of the change feed. */
  readonly kind: string;
  readonly nodeId: string;
  readonly revisionId: string;
}

/** Bytes on their way into a repository, and later the content of a file. */
export interface AdmissionRecord {
  readonly id: string;
  readonly repositoryId: string;
  state: "pending" | "ready" | "cancelled";
  readonly contentId: string;
  readonly length: number;
  readonly chunks: readonly ChunkRecord[];
}

export interface ChunkRecord {
  readonly digest: string;
  readonly length: number;
}

/** What is known of a content: its picture, and for documents a rendition that pages can show. */
export interface PreviewRecord {
  state: "pending" | "ready" | "none";
  /** Base64. */
  thumbhash: string;
  width: number;
  height: number;
  /** "pdf" or "json" when there is one. */
  rendition: "" | "pdf" | "json";
  renditionBytes: number;
  pages: number;
  problem: "" | "locked" | "too_large" | "unreadable";
}

/** Amounts are in millionths of a dollar. */
export interface BillingRecord {
  plan: string;
  /** Waits for its payment. */
  pendingPlan: string;
  pendingUntil: number;
  /** Begins with the next period. */
  nextPlan: string;
  periodEndsAt: number;
  /** Of the plan's credits in this period. */
  usedMicros: number;
  /** Of the Free plan's credits, which come only once. It is noted when a paid plan begins. */
  freeUsedMicros?: number;
  debtMicros: number;
  grants: GrantRecord[];
  /** The newest first. */
  activity: ActivityRecord[];
  asks: { readonly personId: string; readonly askedAt: number }[];
  usage: UsageRecord[];
}

interface GrantRecord {
  readonly id: string;
  readonly source: "top_up" | "support" | "promotion" | "referral";
  readonly amountMicros: number;
  remainingMicros: number;
  readonly expiresAt: number;
}

interface ActivityRecord {
  readonly id: string;
  readonly kind: "grant" | "expiry";
  readonly source: GrantRecord["source"];
  readonly amountMicros: number;
  readonly grantId: string;
  readonly createdAt: number;
}

export interface UsageRecord {
  readonly at: number;
  readonly model: string;
  readonly name: string;
  readonly kind: "thinking" | "media" | "compute";
  readonly computeSeconds: number;
  readonly chargedMicros: number;
  readonly billed?: { readonly provider: string; readonly dollars: number };
  readonly fallbackCalls?: number;
}

export interface CheckoutRecord {
  readonly id: string;
  readonly organizationId: string;
  /** A plan's id, or a credit pack's product. */
  readonly product: string;
  readonly expiresAt: number;
  isPaid: boolean;
}

export interface InterviewRecord {
  /** The steps asked so far. */
  readonly asked: string[];
  /** The step whose answer is awaited; empty when there is none. */
  open: string;
  notes: { readonly step: string; readonly label: string; readonly value: string }[];
}

/** A person's link to an outside service, within one organization. */
export interface ConnectionRecord {
  readonly id: string;
  readonly personId: string;
  readonly organizationId: string;
  readonly provider: string;
  readonly account: string;
}

export interface ConnectionAttemptRecord {
  readonly id: string;
  readonly personId: string;
  readonly organizationId: string;
  readonly provider: string;
  /** The tool call that waits for the connection. */
  readonly callId: string;
  /** Where the browser goes back to. */
  readonly returnAddress: string;
  readonly startedAt: number;
  /** Set once the person agreed on the outside service's page. */
  ticket: string;
  isUsed: boolean;
}

/** An API key, of which only the digest is kept, or an outside app that was let in. */
export interface ApiGrantRecord {
  readonly id: string;
  readonly personId: string;
  readonly organizationId: string;
  readonly kind: "key" | "oauth";
  readonly name: string;
  readonly keyPrefix: string;
  readonly keyDigest: string;
  readonly clientId: string;
  readonly createdAt: number;
  lastUsedAt?: number;
}

/** A person's own Mac. */
export interface ComputerRecord {
  readonly id: string;
  readonly workspaceId: string;
  readonly ownerId: string;
  name: string;
  bootstrapDigest: string;
  isRemoved: boolean;
  /** Others who may run work on it. */
  sharedWith: string[];
  lastSeenAt: number;
}
