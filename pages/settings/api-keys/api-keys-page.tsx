/*
 * Lists the API keys and connected apps that can act for the person in an organization, and lets
 * them create or revoke these. ApiKeys fetches the grants once and splits them by kind into two
 * lists. Revoke on a row stores the grant together with the clicked button, which opens
 * RevokeDialog; once the server agrees, the dialog takes the grant out of the cached list. The
 * button is kept so that focus can return to it.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { Navigate } from "@tanstack/react-router";
import { type ReactNode, useRef, useState } from "react";
import { type ApiGrant, GrantKind } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { Button } from "~/pages/ui/button.tsx";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { formatShortDate } from "~/pages/ui/format.ts";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { SkeletonCardList } from "~/pages/ui/skeleton.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { apiGrantsQuery, apiKeyDescription, clientHost, grantLabel, grantUse } from "./api-grants.ts";
import { CreateKeyDialog } from "./create-key-dialog.tsx";

/** What may call the service's API in the person's name. */
export function ApiKeysPage() {
  const { id: organizationId, publicApi } = useOrganization();
  // ApiKeys is a component of its own, so its query doesn't run for an organization without the
  // public API. With replace, the back button doesn't lead to this page only to be redirected
  // again.
  return publicApi ? <ApiKeys organizationId={organizationId} /> : <Navigate to="/settings" replace />;
}

interface Revocation {
  readonly grant: ApiGrant;
  /**
   * The element that was clicked, kept for giving focus back when the dialog closes.
   */
  readonly button: HTMLElement;
}

function ApiKeys({ organizationId }: { readonly organizationId: string }) {
  const list = useQuery(apiGrantsQuery(organizationId));
  // Takes the focus after a revocation, when the row's own button is no longer on the page.
  const createButton = useRef<HTMLButtonElement>(null);
  const [isCreating, setCreating] = useState(false);
  // Undefined means that no revocation is being asked about, and the dialog is closed.
  const [revocation, setRevocation] = useState<Revocation>();
  // Also empty while loading. The sections wait for list.data, so "No API keys yet" doesn't flash
  // up before the answer.
  const grants = list.data?.grants ?? [];
  // Makes the rows for one kind of grant, with a detail text that differs by kind. A kind that
  // isn't asked for below doesn't show on the page.
  const rows = (kind: GrantKind, detailOf: (grant: ApiGrant) => string) =>
    grants
      .filter((grant) => grant.kind === kind)
      .map((grant) => (
        <ApiGrantRow
          key={grant.id}
          grant={grant}
          detail={detailOf(grant)}
          now={list.dataUpdatedAt}
          onRevoke={(button) => setRevocation({ grant, button })}
        />
      ));
  // createdAt is an optional message field, so it is converted only when present; formatShortDate
  // otherwise gets undefined.
  const keys = rows(
    GrantKind.KEY,
    ({ createdAt }) => `Created ${formatShortDate(createdAt && timestampDate(createdAt))}`,
  );
  // An app is told by where it lives, not by its creation date: the host when its id is a web
  // address, else the id as given.
  const apps = rows(GrantKind.OAUTH, ({ clientId }) => clientHost(clientId));
  return (
    <>
      <PageHeading title="API keys" description="Keys and apps that call the Zumo API as you." />
      {list.isPending && <SkeletonCardList label="Loading API keys" rows={2} />}
      {FirstQueryError(list)}
      {list.data && (
        <>
          <SettingsSection
            title="Your keys"
            action={
              <Button ref={createButton} variant="secondary" size="sm" onClick={() => setCreating(true)}>
                Create key
              </Button>
            }
          >
            {keys.length ? (
              <GrantList label="Your keys">{keys}</GrantList>
            ) : (
              <EmptyState size="section" title="No API keys yet" description={apiKeyDescription} />
            )}
          </SettingsSection>
          <SettingsSection title="Connected apps">
            {apps.length ? (
              <GrantList label="Connected apps">{apps}</GrantList>
            ) : (
              <EmptyState
                size="section"
                title="No connected apps"
                description="Apps and agents you connect to Zumo show here, so you can take their access back."
              />
            )}
          </SettingsSection>
        </>
      )}
      <CreateKeyDialog organizationId={organizationId} open={isCreating} onClose={() => setCreating(false)} />
      <RevokeDialog
        organizationId={organizationId}
        revocation={revocation}
        onClose={() => setRevocation(undefined)}
        fallbackFocus={() => createButton.current}
      />
    </>
  );
}

interface GrantListProps {
  readonly label: string;
  readonly children: ReactNode;
}

/**
 * The label repeats the section's title for screen readers, which would otherwise meet two unnamed
 * lists.
 */
function GrantList({ label, children }: GrantListProps) {
  return (
    <ul aria-label={label} className="*:border-b *:border-line-subtle *:last:border-b-0">
      {children}
    </ul>
  );
}

interface ApiGrantRowProps {
  readonly grant: ApiGrant;
  readonly detail: string;
  /**
   * The time the grants were last updated; grantUse counts from it, so an age fits the data it was
   * fetched with.
   */
  readonly now: number;
  /**
   * Gets the clicked button itself, which the page stores next to the grant.
   */
  readonly onRevoke: (button: HTMLElement) => void;
}

/**
 * With a prefix the line reads prefix, detail, use; without one, as an app may have it, the prefix
 * and its dot are left out together.
 */
function ApiGrantRow({ grant, detail, now, onRevoke }: ApiGrantRowProps) {
  return (
    <li aria-label={grant.name} className="flex items-center gap-3 p-4">
      <div className="min-w-0 flex-1">
        <h3 className="text-row-title wrap-anywhere">{grant.name}</h3>
        <p className="mt-1 text-meta wrap-anywhere">
          {grant.keyPrefix && (
            <>
              <span className="font-mono">{grant.keyPrefix}…</span> ·{" "}
            </>
          )}
          {detail} · {grantUse(grant, now)}
        </p>
      </div>
      <Button
        variant="secondary"
        size="sm"
        aria-label={`Revoke ${grantLabel(grant)}`}
        onClick={({ currentTarget }) => onRevoke(currentTarget)}
      >
        Revoke
      </Button>
    </li>
  );
}

interface RevokeDialogProps {
  readonly organizationId: string;
  /**
   * Opens the dialog when set; the page clears it through onClose.
   */
  readonly revocation: Revocation | undefined;
  readonly onClose: () => void;
  /** For when the button that asked has gone with its row. */
  readonly fallbackFocus: () => HTMLElement | null;
}

function RevokeDialog({ organizationId, revocation, onClose, fallbackFocus }: RevokeDialogProps) {
  const queries = useQueryClient();
  // Title, action and focus are read from this value, while open follows revocation itself, so the
  // dialog still has its texts when revocation is cleared.
  const shown = useClosingValue(revocation);
  // Must stay below the hooks, since React needs the same hooks on each render.
  if (!shown) return null;
  // At closing time the button may have left the page along with its row. finalFocus therefore
  // checks isConnected: after a cancel the focus goes back to the button, after a revocation to
  // the fallback.
  const { grant, button } = shown;
  const isApp = grant.kind === GrantKind.OAUTH;
  // The order matters: the server revokes first, then the cache is changed, then the toast tells
  // of it. If the call fails, the promise rejects to the dialog, and the row stays with no success
  // announced.
  const revoke = async () => {
    // The grant's id is part of the key, so revoking two grants counts as two separate actions.
    await doOnce(`revoke ${grant.id}`, () => authClient.revokeApiGrant({ grantId: grant.id }), isNotFound);
    // Taken from the same function as the page's query, so both surely mean the same cache entry.
    const { queryKey } = apiGrantsQuery(organizationId);
    // An answer that is under way still has the grant.
    await queries.cancelQueries({ queryKey });
    // Removes this grant and keeps the rest in order: A, B, C without B is A, C. An empty cache is
    // left as it is.
    queries.setQueryData(
      queryKey,
      (list) => list && { ...list, grants: list.grants.filter(({ id }) => id !== grant.id) },
    );
    toast(`${grant.name} revoked`);
  };
  return (
    <ConfirmDialog
      open={!!revocation}
      onOpenChange={onClose}
      title={`Revoke ${grantLabel(grant)}?`}
      description={
        isApp ? "This app loses access to Zumo at once." : "Programs using this key stop working at once."
      }
      action={isApp ? "Revoke access" : "Revoke key"}
      finalFocus={() => (button.isConnected ? button : fallbackFocus())}
      onConfirm={revoke}
    />
  );
}
