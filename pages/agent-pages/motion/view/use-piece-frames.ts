import type { JsonValue } from "@bufbuild/protobuf";
import { useCallback, useRef, useState } from "react";
import { normalizeSoundDesign, type SoundDesign } from "../sound/sound-design.ts";
import { type LoadingFiles, parseLoading, parseReady, type PieceFacts } from "./piece-signals.ts";

type Params = Readonly<Record<string, JsonValue>>;

/** A revision of the piece that has told what it is. */
export interface ReadyPiece extends PieceFacts {
  readonly revision: string;
  readonly design: SoundDesign | undefined;
}

export interface LoadingPiece extends LoadingFiles {
  /** Why there is no piece to load. */
  readonly missing?: string;
  /** Why files are missing, when they all are for one reason. */
  readonly reason?: string;
}

const nothingLoaded: LoadingPiece = { done: 0, total: 0, failed: 0 };

/** Holds a frame for the revision that is wanted, and the one on screen until that can be seen. */
export function usePieceFrames(wanted: string) {
  const [ready, setReady] = useState<ReadyPiece>();
  const [loading, setLoading] = useState<Readonly<Record<string, LoadingPiece>>>({});
  const senders = useRef(new Map<string, (params: object) => void>());
  const changeLoading = (revision: string, change: Partial<LoadingPiece>): void =>
    setLoading((all) => ({ ...all, [revision]: { ...nothingLoaded, ...all[revision], ...change } }));

  const isReady = ready?.revision === wanted;
  return {
    // No others: a piece tells only once that it is ready, and who comes back to it later would wait in vain.
    mounted: [...new Set([ready?.revision ?? "", wanted])].filter(Boolean),
    /** What is on screen, which may still be another revision. */
    ready,
    isReady,
    loading: loading[wanted],
    /** Takes in what a frame tells of its loading. Gives the piece when that makes it ready. */
    load: (revision: string, method: string, params: Params): ReadyPiece | undefined => {
      if (method === "motion/loading") {
        const files = parseLoading(params);
        if (files) changeLoading(revision, files);
        return undefined;
      }
      const facts = method === "motion/ready" && revision === wanted ? parseReady(params) : undefined;
      if (!facts) return undefined;
      const piece = { ...facts, revision, design: normalizeSoundDesign(params["sound"], facts.duration) };
      setReady(piece);
      changeLoading(revision, { missing: "" });
      return piece;
    },
    /** A frame is gone, and with it all that it told. */
    leave: (revision: string): void => {
      senders.current.delete(revision);
      setReady((before) => (before?.revision === revision ? undefined : before));
      setLoading((all) => Object.fromEntries(Object.entries(all).filter(([one]) => one !== revision)));
    },
    connect: (revision: string, set: (params: object) => void): void => {
      senders.current.set(revision, set);
    },
    miss: (revision: string, missing: string): void => {
      setLoading((all) =>
        all[revision]?.missing === missing
          ? all
          : { ...all, [revision]: { ...nothingLoaded, ...all[revision], missing } },
      );
    },
    fail: (revision: string, reason: string): void => {
      setLoading((all) => {
        const { reason: before = reason, ...files } = all[revision] ?? nothingLoaded;
        return { ...all, [revision]: { ...files, reason: before === reason ? reason : "" } };
      });
    },
    /** Tells the piece on screen what to show. */
    send: useCallback(
      (params: object): void => {
        if (isReady) senders.current.get(wanted)?.(params);
      },
      [isReady, wanted],
    ),
  };
}

export type PieceFrames = ReturnType<typeof usePieceFrames>;
