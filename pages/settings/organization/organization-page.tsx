/*
 * Draws an organization's settings: its identity, its internet access and, for admins, its
 * deletion. The role read from the scope picks between identity fields that save and plain facts.
 * A new name, a new handle and the removal of the icon go through updateOrganization, which sends
 * an organization's changes one after another. Deletion doesn't join that queue: it calls the
 * client directly, wrapped in `depart`, after the dialog has had the handle confirmed.
 */
import { useState } from "react";
import {
  OrganizationRole,
  type Organization,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { ImageTarget } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { IdentityImageField } from "~/pages/signin/identity/identity-image-field.tsx";
import { displayNameHint, NameAndHandleFields } from "~/pages/signin/identity/identity-text-field.tsx";
import { Avatar } from "~/pages/ui/avatar.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { useDeparture } from "../scope/departure.ts";
import { useOrganization } from "../scope/organization-scope.tsx";
import { InternetSection } from "./internet-section.tsx";
import { updateOrganization } from "./update-organization.ts";

/** What the organization is called, and what its tasks may reach. */
export function OrganizationPage() {
  const organization = useOrganization();
  // Decides which identity part is drawn, whether the description says that only admins can change
  // things, and whether the danger zone is there.
  const isAdmin = organization.role === OrganizationRole.ADMIN;
  return (
    <>
      <PageHeading
        title="Organization"
        description={`Name, icon and internet access for ${organization.name}.${isAdmin ? "" : " Only admins can change these."}`}
      />
      <SettingsSection title="Identity">
        {isAdmin ? (
          <IdentityFields organization={organization} />
        ) : (
          <IdentityFacts organization={organization} />
        )}
      </SettingsSection>
      <InternetSection />
      {isAdmin && <DangerZone organization={organization} />}
    </>
  );
}

interface OrganizationProps {
  readonly organization: Organization;
}

/**
 * Made once for the module, so the icon field and the name and handle fields get the same array on
 * each render and not a new one.
 */
const invalidates = [queryKeys.organizations()];

/**
 * The save callback sends either the name or the handle, never both. It compares the new name with
 * the one shown: with "Tidewater" shown, saving "Tidewater" and "tide" sends `{ slug: "tide" }`,
 * while saving "Harbor" sends `{ name: "Harbor" }` and doesn't use the handle it was given. Beside
 * a new name, updateOrganization sends the handle that the record holds at that moment.
 */
function IdentityFields({ organization: { id: organizationId, name, slug, imageId } }: OrganizationProps) {
  return (
    <>
      <SettingsField title="Icon" hint="PNG, JPEG, or WebP. Up to 10 MB.">
        <IdentityImageField
          name={name}
          imageId={imageId}
          target={ImageTarget.ORGANIZATION}
          organizationId={organizationId}
          invalidates={invalidates}
          onRemove={() => updateOrganization(organizationId, { removeImage: true })}
        />
      </SettingsField>
      <NameAndHandleFields
        name={name}
        slug={slug}
        invalidates={invalidates}
        onSave={(nextName, nextSlug) =>
          updateOrganization(organizationId, nextName === name ? { slug: nextSlug } : { name: nextName })
        }
      />
    </>
  );
}

/**
 * Passes no callbacks on, so nothing here starts a change. Name and handle may break inside a
 * word, which keeps a long one from widening the row.
 */
function IdentityFacts({ organization: { name, slug, imageId } }: OrganizationProps) {
  return (
    <>
      <SettingsField title="Icon">
        <Avatar name={name} imageId={imageId} />
      </SettingsField>
      <SettingsField title="Name" hint={displayNameHint}>
        <span className="text-sm wrap-anywhere">{name}</span>
      </SettingsField>
      <SettingsField title="Handle" hint="Stays the same when you rename.">
        <span className="text-sm break-all">{slug}</span>
      </SettingsField>
    </>
  );
}

/**
 * Deleting takes two steps. The button only opens the dialog; confirming there hands over the
 * handle, which goes to the service as `confirmationSlug` beside the organization's id.
 */
function DangerZone({ organization: { id: organizationId, name, slug } }: OrganizationProps) {
  const [isOpen, setOpen] = useState(false);
  // Both come from one call for this organization: `depart` gets the deletion as a function, so
  // the request starts when `depart` calls it, and the dialog gets `onDone`.
  const { depart, onDone } = useDeparture(organizationId);
  return (
    <SettingsSection title="Danger zone">
      <SettingsField
        title="Delete organization"
        hint="Delete this organization and revoke everyone’s access to it."
      >
        <Button variant="danger-soft" onClick={() => setOpen(true)}>
          Delete organization
        </Button>
      </SettingsField>
      <ConfirmDialog
        open={isOpen}
        onOpenChange={setOpen}
        onDone={onDone}
        title="Delete organization"
        description={`Everything in ${name}, including files, chats and computers, is deleted and can't be undone. All members lose access at once.`}
        action="Delete organization"
        confirmation={slug}
        confirmationKind="the handle"
        onConfirm={(confirmationSlug) =>
          depart(() => organizationClient.deleteOrganization({ organizationId, confirmationSlug }))
        }
      />
    </SettingsSection>
  );
}
