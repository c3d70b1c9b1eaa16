/*
 * Shows and edits the person's name and photo in one organization, beside the email that can't be
 * changed. Both fields save through updateProfile and are given the same query keys to invalidate.
 * ProfileLoading draws the same rows with placeholder blocks, sharing their titles and hints, so
 * the two layouts must be changed together.
 */
import { longestName } from "~/packages/agreed/limits.ts";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { ImageTarget } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { IdentityImageField } from "~/pages/signin/identity/identity-image-field.tsx";
import { IdentityTextField } from "~/pages/signin/identity/identity-text-field.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { SkeletonShape, Skeleton } from "~/pages/ui/skeleton.tsx";
import { autoApproval } from "./approvals-section.tsx";

/**
 * Shared by the real section and its placeholder; a hint that differed between them could wrap to
 * another height and move the page.
 */
const photo = { title: "Photo", hint: "How people in this organization see you." };
const displayName = { title: "Name", hint: "Your display name in this organization." };

interface ProfileSectionProps {
  readonly organization: Organization;
  /**
   * Belongs to the account, not to the organization, so it is passed separately from the profile.
   */
  readonly email: string;
  /** The person is in several organizations, with a profile in each. */
  readonly isOneOfMany: boolean;
}

/** Who the person is to the people of one organization. */
export function ProfileSection({ organization, email, isOneOfMany }: ProfileSectionProps) {
  const { id: organizationId, profile } = organization;
  // An organization that comes without a profile has nothing to edit, so the whole section is left
  // out, the email row included.
  if (!profile) return null;
  // The name and photo are shown from these lists as well, so they need a fresh fetch after a
  // save; otherwise the old ones would stay on screen. A new query that holds profiles belongs
  // here too.
  const invalidates = [
    queryKeys.organizations(),
    queryKeys.organizationPeople(organizationId),
    queryKeys.people(),
  ];
  return (
    <SettingsSection
      title="Your profile"
      badge={isOneOfMany && <span className="min-w-0 text-meta wrap-anywhere">In {organization.name}</span>}
    >
      <SettingsField {...photo}>
        <IdentityImageField
          name={profile.name}
          imageId={profile.imageId}
          target={ImageTarget.ORGANIZATION_PROFILE}
          organizationId={organizationId}
          removable={profile.customImage}
          invalidates={invalidates}
          onRemove={() => organizationClient.updateProfile({ organizationId, removeImage: true })}
        />
      </SettingsField>
      <IdentityTextField
        id="profile-name"
        {...displayName}
        value={profile.name}
        maxLength={longestName}
        invalidates={invalidates}
        onSave={(name) => organizationClient.updateProfile({ organizationId, name })}
      />
      <EmailRow email={email} />
    </SettingsSection>
  );
}

/**
 * Exported because the account page shows the email even when no organization is chosen and there
 * is no profile section.
 */
export function EmailRow({ email }: { readonly email: string }) {
  return (
    <SettingsField title="Email" hint="Your sign-in email is locked and cannot be changed.">
      <span className="text-sm break-all">{email}</span>
    </SettingsField>
  );
}

interface ProfileLoadingProps {
  readonly email: string;
  /**
   * Must be the same value the loaded page uses; otherwise a section would appear or vanish when
   * the data arrives.
   */
  readonly hasApprovals: boolean;
}

/** As high as what takes its place, so that the page below stays where it is. */
export function ProfileLoading({ email, hasApprovals }: ProfileLoadingProps) {
  // One element used in up to three places, which React allows since it holds no state. Its height
  // comes from the variable for control height, to match the fields it stands in for.
  const control = <SkeletonShape shape="block" className="h-(--control-h) w-56 max-w-full rounded-lg" />;
  return (
    <Skeleton label="Loading your profile">
      <SettingsSection title="Your profile">
        <SettingsField {...photo}>{control}</SettingsField>
        <SettingsField {...displayName}>{control}</SettingsField>
        <EmailRow email={email} />
      </SettingsSection>
      {hasApprovals && (
        <SettingsSection title="Approvals">
          <SettingsField title="When to ask" hint={autoApproval.line}>
            {control}
          </SettingsField>
        </SettingsSection>
      )}
    </Skeleton>
  );
}
