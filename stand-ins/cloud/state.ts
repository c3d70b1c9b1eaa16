import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { JsonValue } from "@bufbuild/protobuf";
import { sampleOrganizations, samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import type {
  AdmissionRecord,
  ApiGrantRecord,
  BillingRecord,
  BrowserSignInRecord,
  CheckoutRecord,
  CodeRecord,
  ComputerRecord,
  ConnectionAttemptRecord,
  ConnectionRecord,
  DeviceRecord,
  FeedbackRecord,
  InterviewRecord,
  InvitationRecord,
  MailRecord,
  MemoryRecord,
  NotificationRecord,
  OrganizationRecord,
  PersonRecord,
  PreviewRecord,
  RepositoryRecord,
  SignInRecord,
  SpaceRecord,
  WorkspaceRecord,
} from "./records.ts";
import { saveSoon } from "./save-soon.ts";

/** Everything the service keeps. Plain JSON, so that one file holds it. Times are in milliseconds. */
export interface State {
  /** Signs the addresses of media and bytes. */
  readonly secret: string;
  people: PersonRecord[];
  signIns: SignInRecord[];
  codes: CodeRecord[];
  browserSignIns: BrowserSignInRecord[];
  organizations: OrganizationRecord[];
  invitations: InvitationRecord[];
  workspaces: WorkspaceRecord[];
  spaces: SpaceRecord[];
  memories: MemoryRecord[];
  mails: MailRecord[];
  notifications: NotificationRecord[];
  devices: DeviceRecord[];
  feedback: FeedbackRecord[];
  repositories: RepositoryRecord[];
  admissions: Record<string, AdmissionRecord>;
  /** What the last changes of files were answered with, by request. */
  readonly answers: Record<string, JsonValue>;
  /** By content id. */
  previews: Record<string, PreviewRecord>;
  /** By organization. */
  billing: Record<string, BillingRecord>;
  checkouts: CheckoutRecord[];
  /** How far newcomers' interviews have come, by person. */
  interviews: Record<string, InterviewRecord>;
  connections: ConnectionRecord[];
  connectionAttempts: ConnectionAttemptRecord[];
  apiGrants: ApiGrantRecord[];
  computers: ComputerRecord[];
  inquiries: Readonly<Record<string, string>>[];
  /** The kinds of the analytics events that came last. */
  events: string[];
}

interface StateFile {
  readonly state: State;
  /** Nothing was kept here before, and nothing is until `begin`: a first start that breaks off starts afresh. */
  readonly isNew: boolean;
  /** Call once the samples are there. */
  readonly begin: () => void;
  /** Saves soon. */
  readonly changed: () => void;
  readonly close: () => void;
}

/** Opens the state kept in a folder; a folder without one begins with the samples. */
export function openState(folder: string): StateFile {
  mkdirSync(folder, { recursive: true });
  const file = join(folder, "state.json");
  const saved = savedState(file);
  const state = { ...firstState(), ...saved };
  // Drawings that the last run didn't finish are made when somebody asks for them.
  for (const [contentId, { state: progress }] of Object.entries(state.previews))
    if (progress === "pending") delete state.previews[contentId];
  let hasBegun = false;
  const save = () => {
    writeFileSync(`${file}.new`, JSON.stringify(state));
    renameSync(`${file}.new`, file);
  };
  const saving = saveSoon(save);
  return {
    state,
    isNew: !saved,
    begin: () => {
      hasBegun = true;
      save();
    },
    changed: () => {
      if (hasBegun) saving.changed();
    },
    close: saving.close,
  };
}

function savedState(file: string): Partial<State> | undefined {
  if (!existsSync(file)) return undefined;
  try {
    return JSON.parse(readFileSync(file, "utf8")) as Partial<State>;
  } catch {
    renameSync(file, `${file}.unreadable`);
    console.error(`${file} couldn't be read. It was kept as ${file}.unreadable, and the samples are used.`);
    return undefined;
  }
}

function firstState(): State {
  return {
    secret: randomBytes(32).toString("hex"),
    people: samplePeople.map((person) => ({
      ...person,
      imageId: "",
      restricted: false,
      needsOnboarding: false,
      needsIntroduction: false,
    })),
    signIns: [],
    codes: [],
    browserSignIns: [],
    organizations: sampleOrganizations.map((organization) => ({
      ...organization,
      features: [...organization.features],
      imageId: "",
      commandInternet: "common",
      members: organization.members.map((member) => ({
        approvalMode: "auto",
        ...member,
        name: "",
        imageId: "",
      })),
      networkGrants: [],
    })),
    invitations: [],
    workspaces: sampleWorkspaces.map((workspace) => ({
      ...workspace,
      imageId: "",
      agentColor: "",
      excluded: [],
    })),
    spaces: [],
    memories: [],
    mails: [],
    notifications: [],
    devices: [],
    feedback: [],
    repositories: [],
    admissions: {},
    answers: {},
    previews: {},
    billing: {},
    checkouts: [],
    interviews: {},
    connections: [],
    connectionAttempts: [],
    apiGrants: [],
    computers: [],
    inquiries: [],
    events: [],
  };
}
