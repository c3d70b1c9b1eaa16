import { InvitationCard } from "~/pages/signin/invitation/invitation-card.tsx";
import { Fold } from "~/pages/ui/fold.tsx";

interface FormerOrganizationProps {
  readonly name: string;
  /** Otherwise it folds away. */
  readonly isShown: boolean;
  readonly onDismiss: () => void;
}

/** Tells of an organization that the person was removed from. */
export function FormerOrganization({ name, isShown, onDismiss }: FormerOrganizationProps) {
  return (
    <Fold shown={isShown}>
      <InvitationCard
        greyed
        organization={name}
        tag="No longer a member"
        line={`Ask an admin at ${name} to invite you again.`}
        dismiss={{ label: `Dismiss the notice about ${name}`, action: onDismiss }}
      />
    </Fold>
  );
}
