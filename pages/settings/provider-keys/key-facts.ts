import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { ModelProvider, ProviderKey } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { formatShortDate } from "~/pages/ui/format.ts";
import type { ProviderInput } from "./credential-envelope.ts";

/** What may be told of a key: never the key itself. */
export function keyFacts({ fields }: ModelProvider, key: ProviderKey): string {
  const { last4, settings, addedBy, createdAt } = key;
  const known = fields.filter(({ secret }) => !secret).map(({ name }) => settings[name]);
  const date = createdAt && formatShortDate(timestampDate(createdAt));
  return [
    ...(last4 ? [`Key ending in ${last4}`] : known),
    date && (addedBy ? `Added by ${addedBy} on ${date}` : `Added on ${date}`),
  ]
    .filter(Boolean)
    .join(" · ");
}

/** Why the provider no longer takes a key, and for admins what helps. */
export function keyFailure(name: string, { failedAt, failure }: ProviderKey, isAdmin: boolean): string {
  if (!failedAt) return "";
  const date = formatShortDate(timestampDate(failedAt));
  return failure === "payment"
    ? `${name} refused this key for lack of credit on ${date}.${isAdmin ? " Add credit or replace it." : ""}`
    : `${name} rejected this key on ${date}.${isAdmin ? " Replace it." : ""}`;
}

/** What was typed for each field, or its default, apart by what must stay secret. */
export function providerInput(
  { fields }: ModelProvider,
  typed: Readonly<Record<string, string>>,
): ProviderInput {
  const pick = (wanted: boolean) =>
    Object.fromEntries(
      fields
        .filter(({ secret }) => secret === wanted)
        .map(({ name, defaultValue }) => [name, (typed[name] ?? defaultValue).trim()]),
    );
  return { secrets: pick(true), settings: pick(false) };
}
