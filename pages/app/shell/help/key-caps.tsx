/** A key combination, every key of it as a cap. */
export function KeyCaps({ parts }: { readonly parts: readonly string[] }) {
  return (
    <kbd className="inline-flex shrink-0 gap-0.5 font-sans">
      {parts.map((part) => (
        <span
          key={part}
          className="grid h-5 min-w-5 place-items-center rounded-sm bg-fill px-1 text-xs text-fg-secondary"
        >
          {part}
        </span>
      ))}
    </kbd>
  );
}
