/*
 * Builds sample approval requests, one for each kind of card to be shown. The entries list only
 * what sets them apart, and the approval helper adds the id, the session and the creation time.
 * All of them belong to one session and share a clock read once, when the module loads.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  type Approval,
  ApprovalCardKind,
  ApprovalSchema,
  WayKind,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { stateSessionIds } from "./state-session-ids.ts";

/**
 * What an entry may fill in: any field of the message except the type name, which create sets
 * itself.
 */
type Fields = Omit<MessageInitShape<typeof ApprovalSchema>, "$typeName">;

/**
 * Takes the second id listed for that state and falls back to an empty string when there is no
 * such entry.
 */
const [, sessionId = ""] = stateSessionIds["task-question"] ?? [];
const now = Date.now();
/**
 * Ten minutes after the module loads, not after a card appears, so a page left open longer shows
 * these requests as past their time.
 */
const expiresAt = timestampFromMs(now + 600_000);
/**
 * Shared by connect and reconnect, whose requests differ in their call id and card.
 */
const connectLinear = { tool: "request_connection", arguments: { provider: "linear" } };

/** Requests with a card of their own. */
export const approvals = {
  renderer: approval("renderer", {
    action: { tool: "set_up_runtime", runtime_id: "chromium.v1" },
    card: {
      kind: ApprovalCardKind.SETUP,
      title: "Install Zumo's renderer?",
      name: "Zumo's renderer",
      installs: [
        { name: "Chrome for Testing", version: "156.0.8078.47" },
        { name: "Node", version: "22.23.4" },
        { name: "Zumo's fonts" },
      ],
      hosts: ["storage.example", "nodejs.example", "assets.zumo.example"],
      downloadBytes: 129_825_874n,
    },
  }),
  setup: approval("setup", {
    action: { tool: "set_up_runtime" },
    card: {
      kind: ApprovalCardKind.SETUP,
      title: "Install Blender 4.5?",
      name: "Blender 4.5",
      installs: [{ name: "Blender", version: "4.5" }],
      hosts: ["download.blender.example"],
      downloadBytes: 380_000_000n,
    },
  }),
  credit: approval("credit", {
    action: { limit: "credit" },
    expiresAt,
    card: {
      title: "Your organization is out of credits.",
      detail:
        "The task is paused. It carries on once there are credits. If this expires first, it stops and its unsaved files are discarded.",
      way: WayKind.ADD_CREDIT,
    },
  }),
  connect: approval("connect", {
    callId: "c-connect",
    action: connectLinear,
    expiresAt,
    card: {
      kind: ApprovalCardKind.CONNECT,
      title: "Connect Linear?",
      name: "Linear",
      detail: "To read the shot list you keep there.",
      provider: "linear",
    },
  }),
  reconnect: approval("reconnect", {
    callId: "c-reconnect",
    action: connectLinear,
    expiresAt,
    card: {
      kind: ApprovalCardKind.CONNECT,
      title: "Reconnect Linear?",
      name: "Linear",
      detail: "Its access ended, and the shot list has changed since.",
      provider: "linear",
      reconnect: true,
    },
  }),
  library: approval("library", {
    action: { tool: "save_to_library" },
    card: {
      kind: ApprovalCardKind.SAVE,
      title: "Save to the Library?",
      files: ["renders/table.webp → Kiln & Co/Set table.webp", "renders/cups.webp → Kiln & Co/Two cups.webp"],
    },
  }),
} as const;

/**
 * Turns a key into an id, so "setup" gives "a-setup". The extra fields are spread last and would
 * win over the common ones. As a function declaration it can be called from above, but the session
 * id and clock it reads must be set before that.
 */
function approval(key: string, more: Fields): Approval {
  return create(ApprovalSchema, { id: `a-${key}`, sessionId, createdAt: timestampFromMs(now), ...more });
}
