import { Link } from "@tanstack/react-router";
import { Fragment } from "react";
import type { Clause, ClausePiece } from "~/pages/threads/log/clauses.ts";
import { ExactText } from "~/pages/ui/exact-text.tsx";

/** What a message stands for besides its words, in one line. */
export function TaskClausesLine({ clauses }: { readonly clauses: readonly Clause[] }) {
  return (
    <p className="text-sm wrap-anywhere text-fg-tertiary">
      {clauses.map(({ key, verb, body }, index) => (
        <Fragment key={key}>
          {index > 0 && " · "}
          {verb}{" "}
          {body.map((piece, place) => (
            // The pieces of a clause never change their order.
            // oxlint-disable-next-line react/no-array-index-key
            <Piece key={place} piece={piece} />
          ))}
        </Fragment>
      ))}
    </p>
  );
}

function Piece({ piece }: { readonly piece: ClausePiece }) {
  if (typeof piece === "string") return <ExactText>{piece}</ExactText>;
  return (
    <Link
      to="/sessions/$sessionId"
      params={{ sessionId: piece.taskId }}
      className="text-fg-secondary underline decoration-line-strong underline-offset-3 over:text-fg"
    >
      {piece.title || "Task"}
    </Link>
  );
}
