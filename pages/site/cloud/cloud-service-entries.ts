/** The services of Zumo Cloud, in the order in which the site names them. */
export const cloudServiceEntries = {
  gateway: {
    name: "Gateway",
    to: "/cloud/gateway",
    description:
      "One API for image, video and 3D models across providers, on Zumo’s accounts or with your own keys.",
  },
  workflows: {
    name: "Workflows",
    to: "/cloud/workflows",
    description:
      "Host a media workflow and call it as an endpoint. Follow the run, and get finished files back.",
  },
  storage: {
    name: "Storage",
    to: "/cloud/storage",
    description:
      "Versioned media storage that knows what’s in every file. Mount it anywhere, and search it by description.",
  },
  computers: {
    name: "Computers",
    to: "/cloud/computers",
    description:
      "CPU and GPU machines for agents, ready for creative tools. Storage is mounted, so the work outlives the machine.",
  },
  artifacts: {
    name: "Artifacts",
    to: "/cloud/artifacts",
    description:
      "Publish the sites, galleries and tools that agents build, with a stable address and data that persists.",
  },
} as const;
