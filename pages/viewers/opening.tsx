interface OpeningProps {
  readonly name: string;
  /** The service still makes what will be shown. */
  readonly preparing?: boolean;
}

/** Stands in place of a file while it is on its way. */
export function Opening({ name, preparing = false }: OpeningProps) {
  return (
    <output className="grid h-full place-items-center p-6 text-center text-meta wrap-anywhere">
      {preparing ? "Preparing" : "Opening"} {name}…
    </output>
  );
}
