/*
 * Provokes three crashes in turn, in the main process, in the page and as a native dump, and
 * collects the reports in a local cloud that writes them to a folder. A marker word is planted
 * wherever personal data could slip in: messages, error names, paths, scope data and memory. Each
 * report is awaited before the next crash, and at the end no envelope may contain the marker in
 * either text encoding.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { minidumpWriter, u32, u64 } from "~/src/main/testing/minidump-writer.ts";
import { startCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { launch, test } from "./launch.ts";

const secret = "ada-lovelace";
const [code, stack] = [0x1_0000_0000n, 0x7000_0000n];

test("crashes of every kind are reported without a word of the person's", async () => {
  const folder = join(tmpdir(), `zumo-reports-${process.pid}`);
  const reports = await startCloud({ port: 0, data: folder });
  const kept = join(folder, "crash-reports");
  // The folder doesn't exist until the first report arrives, which counts as no envelopes rather
  // than an error.
  const envelopes = () =>
    existsSync(kept) ? readdirSync(kept).map((name) => readFileSync(join(kept, name))) : [];
  const events = (platform: string) =>
    envelopes().filter((envelope) => envelope.includes(`"platform":"${platform}"`));
  try {
    const zumo = await launch({
      environment: { ZUMO_SENTRY_DSN: `${reports.origin.replace("//", `//${"0".repeat(32)}@`)}/7` },
    });
    const script = join(folder, secret, "plan.cjs");
    mkdirSync(join(folder, secret));
    // Throwing from a timer leaves the error uncaught. Thrown directly, it would come back through
    // evaluate and fail the test instead.
    writeFileSync(
      script,
      `setTimeout(() => {
        const error = new TypeError("${secret} wrote a plan");
        error.name = "${secret} Error";
        throw error;
      });`,
    );
    await zumo.app.evaluate(
      (_, [file, name]) => {
        interface Scope {
          setUser(user: object): void;
          setTag(key: string, value: string): void;
        }
        type Carrier = Readonly<Record<string, Scope | undefined>>;
        const { __SENTRY__ } = globalThis as unknown as {
          readonly __SENTRY__: Readonly<Record<string, Carrier | string>>;
        };
        // Sentry keeps its scopes on a global, by version, beside plain strings that are skipped
        // here. The marker becomes user and tag, so its absence shows that scope data is dropped
        // too.
        for (const carrier of Object.values(__SENTRY__)) {
          const scope = typeof carrier === "object" ? carrier["defaultIsolationScope"] : undefined;
          scope?.setUser({ email: name });
          scope?.setTag("owner", name);
        }
        // Loading the script by its real path puts the marker into the stack frames as well.
        process.getBuiltinModule("node:module").createRequire(file)(file);
      },
      [script, secret] as const,
    );
    await expect.poll(() => events("node").length).toBe(1);
    await zumo.page.evaluate((name) => {
      setTimeout(() => {
        throw new TypeError(`${name} wrote a plan`);
      });
    }, secret);
    await expect.poll(() => events("javascript").length).toBe(1);

    // The next start finds the dump of a native crash.
    const dumps = join(await zumo.app.evaluate(({ app }) => app.getPath("crashDumps")), "completed");
    mkdirSync(dumps, { recursive: true });
    writeFileSync(join(dumps, "1.dmp"), crashedWith(secret));
    // The dump gets a modification time five seconds in the past, earlier than the restart that is
    // to find it.
    utimesSync(join(dumps, "1.dmp"), new Date(), new Date(Date.now() - 5000));
    await zumo.restart();
    await expect.poll(() => events("native").length).toBe(1);

    const dump = events("native")[0]!;
    // The two addresses have to survive, since a stack can't be read without them, while the eight
    // bytes of text after them are overwritten with a fixed pattern.
    expect(dump.includes(u64(code + 16n, stack + 8n, 0x0defaced0defacedn))).toBe(true);
    for (const envelope of envelopes())
      for (const encoding of ["utf8", "utf16le"] as const)
        expect(envelope.includes(Buffer.from(secret, encoding))).toBe(false);
  } finally {
    // The cloud keeps its data in the folder, so it's closed before the folder is removed.
    await reports.close();
    rmSync(folder, { recursive: true, force: true });
  }
});

/** The dump of a thread whose stack holds two addresses and a piece of text, with more text on the heap. */
function crashedWith(text: string): Buffer {
  const file = minidumpWriter();
  // Three words of eight bytes, 24 in all; the last is "ada-love".
  const words = Buffer.concat([u64(code + 16n, stack + 8n), Buffer.from(text.slice(0, 8))]);
  const [stackRva, heapRva] = [file.put(words), file.put(Buffer.from(text))];
  const name = file.text(`/Users/${text}/plan.dylib`);
  // The module covers 4096 bytes from the code address, so code + 16 points into it, just as stack
  // + 8 points into the 24 bytes of stack. That is what tells both from the text.
  file.stream(4, u32(1), u64(code), u32(4096, 0, 0, name), Buffer.alloc(84));
  file.stream(3, u32(1), u32(7), Buffer.alloc(20), u64(stack), u32(words.length, stackRva, 0, 0));
  file.stream(5, u32(1), u64(0x6000_0000n), u32(text.length, heapRva));
  // A real dump is never smaller than this.
  file.stream(0x4d7a0001, Buffer.alloc(12_000, text));
  return file.finish();
}
