import type { Dialog, MessageBoxOptions } from "electron";
import { complete } from "../complete.ts";
import { tellInTerminal } from "./terminal.ts";

/** A question or message as it was shown. */
type Shown = MessageBoxOptions | { title: string; content: string };

const shown: Shown[] = [];
// A question asked right at the start needs its answer before a test can reach this process.
const answers = JSON.parse(process.env["STAND_IN_ANSWERS"] ?? "[]") as number[];

// Each question may follow the window it belongs to.
const optionsOf = (args: readonly unknown[]) => args.at(-1) as MessageBoxOptions;

function press(options: MessageBoxOptions): number {
  shown.push(options);
  const button = answers.shift() ?? options.cancelId ?? 0;
  tellInTerminal(`${options.message} ${options.detail ?? ""} [${options.buttons?.[button] ?? "OK"}]`);
  return button;
}

/** Dialogs are answered at once: with what a test queued, else as if the person had cancelled. */
export const dialog = complete("dialog", {
  /** For tests: everything shown so far. */
  shown,
  /** For tests: the buttons that answer the next questions. */
  answers,
  showMessageBox: async (...args: readonly unknown[]) => ({
    response: press(optionsOf(args)),
    checkboxChecked: false,
  }),
  showMessageBoxSync: (...args: readonly unknown[]) => press(optionsOf(args)),
  showErrorBox(title: string, content: string) {
    shown.push({ title, content });
    tellInTerminal(`${title}: ${content}`);
  },
} satisfies Partial<Dialog> & { shown: Shown[]; answers: number[] });
