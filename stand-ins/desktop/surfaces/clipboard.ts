/*
 * Holds the clipboard in this process's memory, so the system's own is neither read nor changed.
 * All methods share one list of items, which a write replaces whole: after `writeText`, `read`
 * gives a single item of plain text.
 */
import type { Clipboard, ClipboardItem as ElectronItem } from "electron";
import { complete } from "../complete.ts";

type Content = ConstructorParameters<typeof ElectronItem>[0];

export class ClipboardItem {
  readonly types: string[];
  private readonly content: Content;

  constructor(content: Content) {
    this.content = content;
    this.types = Object.keys(content);
  }

  async getType(type: string): Promise<Blob> {
    // The content may be a promise, so it is awaited before the check; strings are then wrapped as
    // a Blob of the asked type.
    const value = await this.content[type];
    if (value === undefined) throw new Error(`the item has no ${type}`);
    return value instanceof Blob ? value : new Blob([value as string], { type });
  }
}

let items: readonly ClipboardItem[] = [];

export const clipboard = complete("clipboard", {
  clear() {
    items = [];
  },
  has: async (type) => items.some((item) => item.types.includes(type)),
  read: async () => items as unknown as ElectronItem[],
  readText: async () => {
    // The first item with plain text wins; with none, the answer is an empty string, not an error.
    const item = items.find((one) => one.types.includes("text/plain"));
    return item ? (await item.getType("text/plain")).text() : "";
  },
  write: async (next) => {
    items = next as unknown as readonly ClipboardItem[];
  },
  writeText: async (text) => {
    items = [new ClipboardItem({ "text/plain": text })];
  },
} satisfies Partial<Clipboard>);
