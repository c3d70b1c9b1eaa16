import { errorMessage, isAnsweredAlready } from "~/pages/api/errors.ts";
import { toast } from "~/pages/ui/toast.tsx";

/**
 * Gives whether an answer was taken. When somebody else was faster, what was asked leaves the screen in a moment, so that a
 * toast has to say it.
 */
export async function tellIfTooLate(answer: Promise<unknown>): Promise<boolean> {
  try {
    await answer;
    return true;
  } catch (error) {
    if (!isAnsweredAlready(error)) throw error;
    const text = errorMessage(error);
    toast.error(text, { id: text });
    return false;
  }
}
