import { useState } from "react";
import { type ProcessPlace, useProcessOutput } from "./use-process-output.ts";

/** Enough for the last line of any program. */
const keptCharacters = 4096;

/** The end of what a process has written so far, for those who count its progress. */
export function useProcessTail(place: ProcessPlace): string {
  const { processId } = place;
  const [read, setRead] = useState({ processId, tail: "" });
  useProcessOutput(place, {
    output: ({ text }) =>
      setRead((before) => {
        const tail = before.processId === processId ? before.tail : "";
        return { processId, tail: (tail + text).slice(-keptCharacters) };
      }),
  });
  return read.processId === processId ? read.tail : "";
}
