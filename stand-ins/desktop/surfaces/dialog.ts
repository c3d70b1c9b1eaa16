import type { Dialog, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from "electron";
import { complete } from "../complete.ts";
import { tellInTerminal } from "./terminal.ts";

/** A question or message as it was shown. */
type Shown = MessageBoxOptions | OpenDialogOptions | SaveDialogOptions | { title: string; content: string };

const shown: Shown[] = [];
// A question asked right at the start needs its answer before a test can reach this process.
const answers = JSON.parse(process.env["STAND_IN_ANSWERS"] ?? "[]") as unknown[];

// Each question may follow the window it belongs to.
const optionsOf = (args: readonly unknown[]) =>
  args.at(-1) as MessageBoxOptions & OpenDialogOptions & SaveDialogOptions;

function press(options: MessageBoxOptions): number {
  shown.push(options);
  const button = (answers.shift() as number | undefined) ?? options.cancelId ?? 0;
  tellInTerminal(`${options.message} ${options.detail ?? ""} [${options.buttons?.[button] ?? "OK"}]`);
  return button;
}

function choose(options: OpenDialogOptions | SaveDialogOptions): readonly string[] {
  shown.push(options);
  return (answers.shift() as readonly string[] | undefined) ?? [];
}

/** Dialogs are answered at once: with what a test queued, else as if the person had cancelled. */
export const dialog = complete("dialog", {
  /** For tests: everything shown so far. */
  shown,
  /** For tests: the next answers, a button's number or a list of paths. */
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
  showOpenDialog: async (...args: readonly unknown[]) => {
    const filePaths = [...choose(optionsOf(args))];
    return { canceled: !filePaths.length, filePaths };
  },
  showSaveDialog: async (...args: readonly unknown[]) => {
    const [filePath = ""] = choose(optionsOf(args));
    return { canceled: !filePath, filePath };
  },
} satisfies Partial<Dialog> & { shown: Shown[]; answers: unknown[] });
