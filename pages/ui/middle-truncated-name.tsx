/** A file's name that is cut in its middle where it doesn't fit, so that its end stays readable. */
export function MiddleTruncatedName({ name }: { readonly name: string }) {
  const { head, tail } = splitName(name);
  return (
    <span className="flex min-w-0 whitespace-pre">
      <span className="truncate whitespace-pre">{head}</span>
      {tail && <span className="shrink-0">{tail}</span>}
    </span>
  );
}

/** The tail keeps the extension and a little of what stands before it. */
function splitName(name: string): { readonly head: string; readonly tail: string } {
  const dot = name.lastIndexOf(".");
  const kept = dot > 0 ? Math.max(8, name.length - dot + 6) : 8;
  if (name.length <= kept + 4) return { head: name, tail: "" };
  // A space after the dots would look like a hole in the name.
  const tail = name.slice(-kept).trimStart();
  return { head: name.slice(0, -tail.length), tail };
}
