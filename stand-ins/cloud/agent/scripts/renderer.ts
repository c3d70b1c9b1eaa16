import { ApprovalCardKind, StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Requested } from "../consent.ts";

/** Installs what makes videos, once the person allows it. */
export const rendererSetup = {
  call: {
    name: "set_up_renderer",
    step: { kind: StepKind.RUNTIME },
    output: {
      pieces: [
        "downloading 0 of 96000000 bytes\n",
        "downloading 41000000 of 96000000 bytes\n",
        "downloading 88000000 of 96000000 bytes\n",
        "checking the download\n",
        "placing it\n",
        "checking it renders\n",
        "installed renderer 4.2\n",
      ],
      everyMs: 700,
    },
  },
  card: {
    kind: ApprovalCardKind.SETUP,
    name: "Zumo’s renderer",
    installs: [{ name: "renderer", version: "4.2", asked: true }],
    hosts: ["downloads.example"],
    downloadBytes: 96_000_000n,
  },
} satisfies Requested;
