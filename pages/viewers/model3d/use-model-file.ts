import { skipToken, useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { fetchWithProgress } from "./fetch-with-progress.ts";

interface ModelFileInput {
  readonly link: Blob | string;
  /** The content's id, under which the bytes are kept. */
  readonly version: string;
  readonly sizeBytes: number;
}

export interface ModelFile {
  readonly bytes: Blob | undefined;
  /** From 0 to 1. */
  readonly progress: number;
  readonly failure: string | undefined;
  readonly retry: () => void;
}

const keptMs = 60_000;

/** The bytes of a 3D model, read once for all who show it. */
export function useModelFile(input: ModelFileInput | undefined): ModelFile {
  const [read, setRead] = useState({ version: "", percent: 0 });
  const { data, error, refetch } = useQuery({
    queryKey: queryKeys.modelFile(input?.version),
    queryFn: input
      ? async ({ signal }) => {
          const { link, version, sizeBytes } = input;
          const onPercent = (percent: number) => setRead({ version, percent });
          const bytes = await fetchWithProgress(link, signal, onPercent, sizeBytes);
          return new Blob([bytes], { type: "model/gltf-binary" });
        }
      : skipToken,
    staleTime: Infinity,
    gcTime: keptMs,
    retry: false,
    structuralSharing: false,
  });
  return {
    bytes: data,
    progress: data ? 1 : read.version === input?.version ? read.percent / 100 : 0,
    failure: error ? errorText(error) : undefined,
    retry: () => void refetch(),
  };
}
