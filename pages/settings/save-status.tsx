interface SaveStatusProps {
  readonly saving: boolean;
  readonly saved: boolean;
  readonly text?: string;
}

/** Tells that a change is on its way; that it arrived is only said to those who can't see it. */
export function SaveStatus({ saving, saved, text = "Saving…" }: SaveStatusProps) {
  return (
    <span role="status" className="text-meta">
      {saving ? text : saved && <span className="sr-only">Saved</span>}
    </span>
  );
}
