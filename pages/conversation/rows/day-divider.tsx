/** Stands above the first row of a day. */
export function DayDivider({ label }: { readonly label: string }) {
  return (
    <h3 data-day="" className="work-day text-center text-meta">
      {label}
    </h3>
  );
}
