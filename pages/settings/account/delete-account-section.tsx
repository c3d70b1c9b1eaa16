/*
 * Deletes the person's account after they confirm with their email. The organizations query tells
 * which organizations would go with it: these are named in the dialog, and their ids are sent with
 * the request. After a successful deletion the local state and the query cache are emptied before
 * the login page opens; after a failure the list is fetched again and the error goes back to the
 * dialog.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import { useState } from "react";
import { userClient } from "~/pages/api/clients/user.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { clearLocalState } from "~/pages/signin/sign-out.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";

/** The way out for good. */
export function DeleteAccountSection({ email }: { readonly email: string }) {
  const queries = useQueryClient();
  const navigate = useNavigate();
  const organizations = useQuery(organizationsQuery);
  const [isOpen, setOpen] = useState(false);
  // Empty until the organizations have loaded, which looks the same as having none to delete. The
  // dialog therefore gets ready only once the query has succeeded.
  const deletedWith = (organizations.data?.organizations ?? []).filter(({ onlyMember }) => onlyMember);

  const deleteAccount = async (confirmationEmail: string) => {
    try {
      // The ids come from the same list whose names the dialog shows, so the request matches what
      // the person was told. Change both together.
      await userClient.deleteUser({ confirmationEmail, organizationIds: deletedWith.map(({ id }) => id) });
    } catch (error) {
      // The list may have gone out of date, for example when someone joined or left an
      // organization. The refetch isn't awaited, so the error isn't held up by it.
      void queries.invalidateQueries({ queryKey: organizationsQuery.queryKey });
      // Thrown again so that the dialog's onConfirm rejects; without this the steps below would
      // run as if the account were gone.
      throw error;
    }
    // Reached only after the server has answered with success. The cache is cleared before
    // navigating, so the login page doesn't start with the deleted person's session and
    // organizations.
    clearLocalState();
    queries.clear();
    await navigate({ to: "/login" });
  };
  return (
    <SettingsSection title="Danger zone">
      <SettingsField
        title="Delete account"
        hint="Permanently delete your account and leave every organization; your chats and files stay with each one, as when you leave it. Organizations where you're the only member are deleted with it. Where others remain and you're the only admin, make someone else an admin first."
      >
        <Button variant="danger-soft" onClick={() => setOpen(true)}>
          Delete account
        </Button>
      </SettingsField>
      <ConfirmDialog
        open={isOpen}
        onOpenChange={setOpen}
        title="Delete account"
        description="This signs you out everywhere, removes you from every organization, and permanently deletes your account. Your chats and files stay with each organization. This can't be undone."
        action="Delete account"
        confirmation={email}
        ready={organizations.isSuccess}
        onConfirm={deleteAccount}
      >
        <AppStoreNotice />
        {organizations.isError ? (
          <ErrorNotice variant="banner">
            Couldn't check which organizations are deleted with your account.{" "}
            {errorMessage(organizations.error)}
          </ErrorNotice>
        ) : (
          <DeletedOrganizations names={deletedWith.map(({ name }) => name)} />
        )}
      </ConfirmDialog>
    </SettingsSection>
  );
}

function AppStoreNotice() {
  const { data: session } = useQuery(sessionQuery);
  // Also empty while the session is still unknown, so the warning can appear a moment after the
  // dialog opens.
  if (!session?.appStoreSubscription) return null;
  return (
    <p className="rounded-xl bg-warning-tint px-4 py-3 text-sm">
      Deleting your account doesn't cancel your App Store subscription to Zumo. Cancel it in your iPhone's
      Settings so you're not charged again.
    </p>
  );
}

function DeletedOrganizations({ names }: { readonly names: readonly string[] }) {
  // No names means either that nothing else is deleted or that the list hasn't loaded yet; in the
  // second case the dialog isn't ready to confirm.
  if (!names.length) return null;
  return (
    <div className="text-sm">
      <p>
        {names.length === 1
          ? "You're the only member of this organization. It's deleted with your account, with all its files, chats and computers:"
          : "You're the only member of these organizations. They're deleted with your account, with all their files, chats and computers:"}
      </p>
      <ul className="mt-2 list-disc ps-5 font-medium wrap-anywhere">
        {names.map((name, index) => (
          // oxlint-disable-next-line react/no-array-index-key -- two organizations may have the same name
          <li key={index}>{name}</li>
        ))}
      </ul>
    </div>
  );
}
