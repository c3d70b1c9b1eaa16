/*
 * Runs the picker's choices and its "nothing to offer" texts against one fixed organization, as a
 * table of typed texts. Each row gives the labels expected in the list, or the reason expected
 * when the list is empty.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { WorkspacePersonSchema } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { noChoiceText, peopleChoices, pickedText } from "./people-choices.ts";

const people = ["Maya", "Jonas", "Priya", "Zoë"].map((name) =>
  create(WorkspacePersonSchema, {
    userId: name,
    name,
    email: `${name.toLowerCase()}@tidewater.example`,
  }),
);
/**
 * Maya is the one picking and Priya is already in the Space, so an empty query leaves Jonas and
 * Zoë.
 */
const situation = {
  people,
  userId: "Maya",
  isAdmin: true,
  chosen: [{ email: "chosen@else.example" }],
  excluded: ["Priya"],
  invited: ["invited@else.example"],
};

// Matching ignores outer spaces, case and accents: " JON" finds Jonas and "zoe" finds Zoë. A
// colleague's full address yields the colleague, not an invitation.
test.each<readonly [text: string, isAdmin: boolean, offered: readonly string[], reason: string]>([
  ["", true, ["Jonas", "Zoë"], ""],
  [" JON", true, ["Jonas"], ""],
  ["zoe", true, ["Zoë"], ""],
  ["guest@else.example", true, ["guest@else.example"], ""],
  ["jonas@tidewater.example", true, ["Jonas"], ""],
  ["guest@else.example", false, [], "No one in your organization matches."],
  ["guest", true, [], "No one in your organization matches. Type their email to invite them."],
  ["two@at@signs.example", true, [], "No one in your organization matches. Type their email to invite them."],
  ["maya@tidewater.example", true, [], "You’re in the Space already."],
  ["priya@tidewater.example", true, [], "priya@tidewater.example is in the Space already."],
  ["invited@else.example", true, [], "invited@else.example is invited already."],
  ["chosen@else.example", true, [], "chosen@else.example is added already."],
])("“%s”, running the organization: %s", (text, isAdmin, offered, reason) => {
  const given = { ...situation, isAdmin };
  const choices = peopleChoices(text, given).map(pickedText);
  // The reason is computed only for an empty list; rows that offer something expect an empty
  // string.
  expect([choices, choices.length === 0 ? noChoiceText(text, given) : ""]).toEqual([offered, reason]);
});
