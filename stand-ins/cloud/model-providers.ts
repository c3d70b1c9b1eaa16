/*
 * Holds a fixed list of model providers, each with its name, logo, capabilities and the fields
 * that its form asks for. The list is built once, when the module loads, and calls logo while
 * doing so. That works although logo stands below it, because function declarations are hoisted;
 * as a const arrow function it would throw here.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import type { ModelProviderSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";

/**
 * The generated init shape leaves its fields optional, so id and name are made required here.
 */
type Provider = MessageInitShape<typeof ModelProviderSchema> & { readonly id: string; readonly name: string };

/** Whose models an organization can use with a key of its own. */
export const modelProviders: readonly Provider[] = [
  {
    id: "lumenworks",
    name: "Lumenworks",
    logoUrl: logo("#d9730d", '<circle cx="16" cy="16" r="7"/>'),
    capabilities: ["Thinking", "Pictures"],
    fields: [{ name: "api_key", label: "API key", secret: true, placeholder: "lw-…" }],
  },
  {
    id: "cadence",
    name: "Cadence",
    logoUrl: logo("#2f76d9", '<path d="M8 13h4v6H8zm6-5h4v16h-4zm6 3h4v10h-4z"/>'),
    capabilities: ["Voice", "Music"],
    fields: [
      { name: "api_key", label: "API key", secret: true, help: "Found under Account, then Keys." },
      { name: "region", label: "Region", options: ["Europe", "America"], defaultValue: "Europe" },
    ],
  },
  {
    id: "stagecraft",
    name: "Stagecraft",
    logoUrl: logo("#8654cf", '<path d="M12 9v14l12-7z"/>'),
    capabilities: ["Short videos"],
    fields: [
      { name: "service_account", label: "Service account", secret: true, multiline: true },
      { name: "project", label: "Project", placeholder: "my-project" },
    ],
  },
];

/** A white mark on a coloured tile. The address holds the picture itself. */
function logo(color: string, mark: string): string {
  const tile = `<rect width="32" height="32" rx="8" fill="${color}"/><g fill="#fff">${mark}</g>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32">${tile}</svg>`;
  // The colours contain "#", which would begin a fragment and cut the picture off, so the whole
  // SVG is percent-encoded.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
