import type { ElectronApplication } from "@playwright/test";
import type { MessageBoxOptions } from "electron";

/** What lies around the app: tests see what it hands over, and answer what it asks. */
export interface SystemStubs {
  /** Addresses the app gave to the system's browser or mail program. */
  readonly opened: () => Promise<readonly string[]>;
  /** Messages of the questions the app asked in boxes of the system. */
  readonly asked: () => Promise<readonly string[]>;
  /** The button that answers the next question; without one a question is cancelled. */
  readonly answerNext: (button: number) => Promise<void>;
}

interface Kept {
  readonly opened: string[];
  readonly asked: string[];
  readonly answers: number[];
  /** Takes what the app passes to a message box and gives the number of a button. */
  readonly answer: (...args: readonly unknown[]) => number;
}
declare global {
  var systemStubs: Kept;
}

/** Puts itself in the place of the system's browser and message boxes, on any platform. */
export async function stubSystem(app: ElectronApplication): Promise<SystemStubs> {
  await app.evaluate(({ dialog, shell }) => {
    const kept: Kept = (globalThis.systemStubs = {
      opened: [],
      asked: [],
      answers: [],
      answer(...args) {
        const { message, cancelId = 0 } = args.at(-1) as MessageBoxOptions;
        kept.asked.push(message);
        return kept.answers.shift() ?? cancelId;
      },
    });
    Object.assign(dialog, {
      showMessageBoxSync: kept.answer,
      showMessageBox: async (...args: readonly unknown[]) => ({
        response: kept.answer(...args),
        checkboxChecked: false,
      }),
    });
    Object.assign(shell, {
      openExternal: async (url: string) => {
        kept.opened.push(url);
      },
    });
  });
  return {
    opened: () => app.evaluate(() => globalThis.systemStubs.opened),
    asked: () => app.evaluate(() => globalThis.systemStubs.asked),
    answerNext: (button) =>
      app.evaluate((_, next) => {
        globalThis.systemStubs.answers.push(next);
      }, button),
  };
}
