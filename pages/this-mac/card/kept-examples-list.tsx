import type { LocalComputerKept } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";

/** Some of the files that only this Mac has. */
export function KeptExamplesList({ kept }: { readonly kept: LocalComputerKept }) {
  return (
    <ul className="list-disc ps-5 text-meta">
      {kept.examples.map((path) => (
        <li key={path} className="wrap-anywhere">
          {path}
        </li>
      ))}
    </ul>
  );
}
