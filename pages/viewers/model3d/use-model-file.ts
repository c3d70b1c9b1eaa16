import { skipToken, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { failureOf } from "~/pages/api/repeat.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { untilRead } from "~/pages/repositories/open-read.ts";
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
  const cache = useQueryClient();
  const queryKey = queryKeys.modelFile(input?.version);
  const reading = useQuery({
    queryKey,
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
    ...untilRead,
    structuralSharing: false,
  });
  const { data, refetch } = reading;
  const failure = failureOf(reading);
  return {
    bytes: data,
    progress: data ? 1 : read.version === input?.version ? read.percent / 100 : 0,
    failure: failure ? errorText(failure) : undefined,
    /** At once, without what is left of its wait. */
    retry: () => void cache.cancelQueries({ queryKey }).then(() => refetch()),
  };
}
