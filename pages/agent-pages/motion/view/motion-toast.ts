import { anyErrorMessage } from "~/pages/api/errors.ts";
import { toast } from "~/pages/ui/toast.tsx";

/** Whatever a piece has to say takes the place of what it said before. */
const motionToast = { id: "motion" } as const;

export function tellOfPiece(text: string): void {
  toast(text, motionToast);
}

/** What failed before has been done after all. */
export function endPieceFailure(): void {
  toast.close(motionToast.id);
}

/** `what` tells in a few words what couldn't be done, when the reason doesn't. */
export function tellPieceFailure(error: unknown, what = ""): void {
  toast.error([what, anyErrorMessage(error)].filter(Boolean).join(": "), motionToast);
}
