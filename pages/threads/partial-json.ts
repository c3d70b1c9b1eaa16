const deepest = 64;
const literalWindow = 64;
const literal = /^(?:true|false|null|-?(?:0|[1-9]\d*)(?:\.\d+)?(?:[eE][+-]?\d+)?)/;
const escapes: Readonly<Record<string, string>> = { n: "\n", t: "\t", r: "\r", b: "\b", f: "\f" };

/** Reads a JSON text that may stop anywhere; nothing when not even its beginning can be read. */
export function parsePartialJson(text: string): unknown {
  return new Reader(text).value(0);
}

export function parsePartialJsonOr(text: string, fallback: unknown): unknown {
  return parsePartialJson(text) ?? fallback;
}

class Reader {
  readonly #text: string;
  #at = 0;
  /** Nothing after this point can be trusted to mean what it says. */
  #isOver = false;

  constructor(text: string) {
    this.#text = text;
  }

  value(depth: number): unknown {
    this.#skipSpace();
    switch (this.#text[this.#at]) {
      case undefined:
        return undefined;
      case '"':
        return this.#string().text;
      case "{":
        return depth < deepest ? this.#object(depth) : this.#end();
      case "[":
        return depth < deepest ? this.#array(depth) : this.#end();
      default:
        return this.#literal();
    }
  }

  #object(depth: number): unknown {
    const found: [string, unknown][] = [];
    this.#items("}", () => {
      if (this.#text[this.#at] !== '"') return this.#end();
      const key = this.#string();
      this.#skipSpace();
      if (!key.isWhole || this.#text[this.#at] !== ":") return this.#end();
      this.#at += 1;
      const value = this.value(depth + 1);
      if (value !== undefined) found.push([key.text, value]);
      return undefined;
    });
    // Unlike an assignment, this makes any key an ordinary property.
    return Object.fromEntries(found);
  }

  #array(depth: number): unknown {
    const found: unknown[] = [];
    this.#items("]", () => {
      const value = this.value(depth + 1);
      if (value === undefined) this.#end();
      else found.push(value);
    });
    return found;
  }

  /** Reads items until the closing character, the end of the text, or something that can't stand there. */
  #items(close: string, read: () => void): void {
    this.#at += 1;
    for (;;) {
      this.#skipSpace();
      const next = this.#text[this.#at];
      if (next === undefined || this.#isOver) return;
      if (next === close || next === ",") {
        this.#at += 1;
        if (next === close) return;
        continue;
      }
      read();
      if (this.#isOver) return;
      this.#skipSpace();
      const after = this.#text[this.#at];
      if (after !== undefined && after !== "," && after !== close) this.#end();
    }
  }

  #string(): { readonly text: string; readonly isWhole: boolean } {
    let text = "";
    let from = ++this.#at;
    for (; this.#at < this.#text.length; this.#at++) {
      const character = this.#text[this.#at];
      if (character !== '"' && character !== "\\") continue;
      text += this.#text.slice(from, this.#at);
      if (character === '"') {
        this.#at += 1;
        return { text, isWhole: true };
      }
      const escaped = this.#escape();
      if (escaped === undefined) {
        this.#at = this.#text.length;
        return { text, isWhole: false };
      }
      text += escaped;
      from = this.#at + 1;
    }
    return { text: text + this.#text.slice(from), isWhole: false };
  }

  /** Ends on the last character of the escape. */
  #escape(): string | undefined {
    const kind = this.#text[++this.#at];
    if (kind !== "u") return kind && (escapes[kind] ?? kind);
    const code = /^[\da-f]{4}/i.exec(this.#text.slice(this.#at + 1, this.#at + 5))?.[0];
    if (!code) return undefined;
    this.#at += 4;
    return String.fromCharCode(Number.parseInt(code, 16));
  }

  /** One that reaches the end of the text may still be being written. */
  #literal(): unknown {
    const found = literal.exec(this.#text.slice(this.#at, this.#at + literalWindow))?.[0];
    if (!found || this.#at + found.length >= this.#text.length) return this.#end();
    this.#at += found.length;
    return JSON.parse(found);
  }

  #end(): undefined {
    this.#isOver = true;
    return undefined;
  }

  #skipSpace(): void {
    while (" \t\r\n".includes(this.#text[this.#at] ?? "x")) this.#at += 1;
  }
}
