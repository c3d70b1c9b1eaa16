import { InvitationCard } from "~/pages/signin/invitation/invitation-card.tsx";
import { Fold } from "~/pages/ui/fold.tsx";

interface FormerOrganizationProps {
  readonly name: string;
  /** Otherwise it folds away. */
  readonly isShown: boolean;
  readonly onDismiss: () => void;
}

/** Tells of an organization that the person is no longer in. The service doesn't say why. */
export function FormerOrganization({ name, isShown, onDismiss }: FormerOrganizationProps) {
  return (
    <Fold shown={isShown}>
      <InvitationCard
        greyed
        organization={name}
        tag="No longer a member"
        line="You were removed, or it was deleted."
        dismiss={{ label: `Dismiss the notice about ${name}`, action: onDismiss }}
      />
    </Fold>
  );
}
