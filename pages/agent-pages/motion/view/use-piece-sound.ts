import type { RepositorySource } from "~/pages/files/client/branches.ts";
import { useMotionTracks } from "../sound/motion-tracks.ts";
import type { SoundDesign } from "../sound/sound-design.ts";
import { useMotionSound } from "../sound/use-motion-sound.ts";
import type { PiecePlayer } from "./use-piece-player.ts";

interface PieceSoundOptions {
  readonly workspaceId: string;
  readonly path: string;
  readonly design: SoundDesign | undefined;
  readonly source: RepositorySource | undefined;
  /** Of the newest presentation. */
  readonly revision: string;
  readonly player: PiecePlayer;
  /** Something else plays in the place of the piece. */
  readonly isSilent: boolean;
  /** How loud the person tries the music, in dB; nothing for as it is. */
  readonly musicLevel: number | undefined;
}

/** The sound of a piece, in step with its picture. */
export function usePieceSound(options: PieceSoundOptions) {
  const { workspaceId, path, design, source, revision, player, isSilent, musicLevel } = options;
  const tracks = {
    music: useMotionTracks(workspaceId, path, design?.music, source, revision),
    voice: useMotionTracks(workspaceId, path, design?.voice, source, revision),
  };
  const { clock, isPlaying, isHeld, rate } = player;
  const current = design?.music?.level ?? 0;
  const sound = useMotionSound({
    design,
    playheadAt: clock.at,
    playing: isPlaying && !isHeld && !isSilent,
    follow: clock.follow,
    rate,
    tracks,
    musicLevelChange: (musicLevel ?? current) - current,
  });
  return { ...sound, design, tracks };
}
