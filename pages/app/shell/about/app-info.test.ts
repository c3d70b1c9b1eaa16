/*
 * Checks the exact wording of the copied version text and of the diagnostics sent with feedback,
 * both made from one sample app.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { AppInfoSchema } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { deviceDiagnostics, versionInfoText } from "./app-info.ts";

/**
 * The commit is left unset, which protobuf reads as an empty string.
 */
const info = create(AppInfoSchema, {
  name: "Zumo",
  version: "1.2.0",
  build: "348",
  built: { seconds: 1_900_000_000n },
  os: "26.6",
  arch: "arm64",
  processor: "Apple M5",
  cores: 10,
  memory: 17_179_869_184n,
  framework: "45.8.2",
  webEngine: "152.0.1",
});

test("version and device are told in the lines that support reads", () => {
  // There is no "Commit" line, because empty parts are dropped.
  expect(versionInfoText(info).split("\n")).toEqual([
    "Zumo 1.2.0 (348)",
    "Built 2030-03-17T17:46:40.000Z",
    "macOS 26.6 (arm64)",
    "Electron 45.8.2, Chromium 152.0.1",
  ]);
  const display = { width: 1728, height: 1117, pixelRatio: 2 };
  // The 16 characters of the commit are cut to 12, and 17,179,869,184 bytes are 16 × 2^30, hence
  // "16 GB".
  expect(deviceDiagnostics({ ...info, commit: "0123456789abcdef" }, display)).toEqual({
    app: "Zumo 1.2.0 (348) 0123456789ab",
    macos: "26.6 (arm64)",
    processor: "Apple M5 (10 cores)",
    memory: "16 GB",
    display: "1728×1117 at 2x",
    runtime: "Electron 45.8.2, Chromium 152.0.1",
  });
});
