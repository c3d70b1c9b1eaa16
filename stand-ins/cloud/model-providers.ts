import type { MessageInitShape } from "@bufbuild/protobuf";
import type { ModelProviderSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";

type Provider = MessageInitShape<typeof ModelProviderSchema> & { readonly id: string; readonly name: string };

/** Whose models an organization can use with a key of its own. */
export const modelProviders: readonly Provider[] = [
  {
    id: "lumenworks",
    name: "Lumenworks",
    capabilities: ["Thinking", "Pictures"],
    fields: [{ name: "api_key", label: "API key", secret: true, placeholder: "lw-…" }],
  },
  {
    id: "cadence",
    name: "Cadence",
    capabilities: ["Voice", "Music"],
    fields: [
      { name: "api_key", label: "API key", secret: true, help: "Found under Account, then Keys." },
      { name: "region", label: "Region", options: ["Europe", "America"], defaultValue: "Europe" },
    ],
  },
  {
    id: "stagecraft",
    name: "Stagecraft",
    capabilities: ["Short videos"],
    fields: [
      { name: "service_account", label: "Service account", secret: true, multiline: true },
      { name: "project", label: "Project", placeholder: "my-project" },
    ],
  },
];
