/*
 * Maps a computer onto the shared card, both for the person's own and for those of others. The
 * kind decides the icon, the fallback name and the facts; ownership decides what follows the
 * facts. Sharing is offered only on the person's own Mac, and not once its access is revoked.
 */
import {
  type Computer,
  ComputerConnection,
  ComputerKind,
} from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { computerSharingText, computerSpecLabel, joinFacts } from "../computer-texts.ts";
import { ComputerCard } from "./computer-card.tsx";
import { ComputerStatusLine } from "./computer-status-line.tsx";
import { ShareComputerButton } from "./share-computer-dialog.tsx";

interface ComputerRowProps {
  readonly computer: Computer;
  /** It belongs to whoever looks at it. */
  readonly mine?: boolean;
}

/** A computer of the organization's list. */
export function ComputerRow({ computer, mine = false }: ComputerRowProps) {
  const isMac = computer.kind === ComputerKind.LOCAL;
  // The person's own cloud computer gets neither a sharing text nor an owner: the second fact is
  // then false and drops out.
  const isMyMac = mine && isMac;
  return (
    <ComputerCard
      remote={!isMac}
      form={computer.form}
      name={computer.name || (isMac ? "Mac" : "Cloud computer")}
      details={joinFacts(
        computerSpecLabel(computer),
        isMyMac ? computerSharingText(computer) : !mine && computer.ownerName,
      )}
      status={<ComputerStatusLine {...computer} />}
      action={
        isMyMac &&
        computer.connection !== ComputerConnection.REVOKED && <ShareComputerButton computer={computer} />
      }
    />
  );
}
