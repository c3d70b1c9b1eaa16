// The people a first start knows: a small creative studio, and a publisher it works with.

export const samplePeople = [
  { id: "5f0c7f0a-6a0e-4f8f-9a53-0d6b1a1c0001", email: "maya@tidewater.example", name: "Maya Okafor" },
  { id: "5f0c7f0a-6a0e-4f8f-9a53-0d6b1a1c0002", email: "jonas@tidewater.example", name: "Jonas Lindqvist" },
  { id: "5f0c7f0a-6a0e-4f8f-9a53-0d6b1a1c0003", email: "priya@tidewater.example", name: "Priya Raman" },
  { id: "5f0c7f0a-6a0e-4f8f-9a53-0d6b1a1c0004", email: "tomas@tidewater.example", name: "Tomás Ferreira" },
  { id: "5f0c7f0a-6a0e-4f8f-9a53-0d6b1a1c0005", email: "ines@harborpress.example", name: "Inês Duarte" },
] as const;

const [maya, jonas, priya, tomas, ines] = samplePeople;

export const sampleOrganizations = [
  {
    id: "8a1d3c52-17b4-4a0e-8f39-2c5e6b7d0001",
    name: "Tidewater Studio",
    slug: "tidewater",
    features: ["public_api", "connections", "spaces"],
    memberLimit: 15,
    members: [
      // Maya wants to know what things cost before they are made.
      { personId: maya.id, role: "admin", approvalMode: "manual" },
      { personId: jonas.id, role: "admin" },
      { personId: priya.id, role: "member" },
      { personId: tomas.id, role: "member" },
    ],
  },
  {
    id: "8a1d3c52-17b4-4a0e-8f39-2c5e6b7d0002",
    name: "Harbor Press",
    slug: "harbor-press",
    features: ["spaces"],
    memberLimit: 15,
    members: [
      { personId: ines.id, role: "admin" },
      { personId: maya.id, role: "member" },
    ],
  },
] as const;

const [tidewater, harborPress] = sampleOrganizations;

export const sampleWorkspaces = [
  {
    id: "c3e9a7d1-4b26-4d0f-b1c8-7e5f90a20001",
    organizationId: tidewater.id,
    name: "Tidewater Studio",
    agentName: "Zumo",
    agentAvatar: "zumo",
  },
  {
    id: "c3e9a7d1-4b26-4d0f-b1c8-7e5f90a20002",
    organizationId: harborPress.id,
    name: "Harbor Press",
    agentName: "Quill",
    agentAvatar: "sage",
  },
] as const;
