/*
 * Loads the organization's keys and the available providers, and splits the providers into rows
 * with a key, in the order of use, and rows without one. Dragging and the row menus both go
 * through `moveProviderKey`, which turns positions among the shown rows into an order of all keys.
 * When a row saves or removes a key, the cached list changes and the row moves to the other list;
 * the page keeps the text to announce and a focus target, so the new row can take the focus there.
 */
import { useQuery } from "@tanstack/react-query";
import { useCallback, useState } from "react";
import {
  type ListProviderKeysResponse,
  type ModelProvider,
  OrganizationRole,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { SkeletonCardList } from "~/pages/ui/skeleton.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { movedKeys, ordinalText } from "./key-order.ts";
import { ProviderKeyRow } from "./provider-key-row.tsx";
import { modelProvidersQuery, providerKeysQuery } from "./queries.ts";
import { ReorderableList } from "./reorderable-list.tsx";
import { keyStorageAvailable } from "./seal-provider-credential.ts";
import { useKeyOrder } from "./use-key-order.ts";

/** Keys of the organization's own for model providers, which then bill it directly. */
export function ProviderKeysPage() {
  const { id: organizationId, role } = useOrganization();
  const keys = useQuery(providerKeysQuery(organizationId));
  const providers = useQuery(modelProvidersQuery(organizationId));
  // Called as a function, not rendered as an element, so that its result can also decide whether
  // the skeleton shows.
  const failure = FirstQueryError(keys, providers);
  return (
    <>
      <PageHeading title="Provider keys" description="Keys Zumo uses for your organization." />
      {role !== OrganizationRole.ADMIN && (
        <p className="text-sm">Only organization admins can add, order, replace or remove keys.</p>
      )}
      {!failure && (keys.isPending || providers.isPending) && (
        <SkeletonCardList label="Loading provider keys" rows={2} className="mt-8" />
      )}
      {failure}
      {keys.data && providers.data && <ProviderKeys list={keys.data} providers={providers.data.providers} />}
    </>
  );
}

interface ProviderKeysProps {
  readonly list: ListProviderKeysResponse;
  readonly providers: readonly ModelProvider[];
}

/** The row that a change has moved between the lists, and that the focus follows there. */
interface FocusTarget {
  readonly provider: string;
  readonly hasKey: boolean;
}

/**
 * Apart from the page, so its state starts when both answers are there and the lists are never
 * undefined.
 */
function ProviderKeys({ list: { keys, vaultEnabled }, providers }: ProviderKeysProps) {
  const { id: organizationId, role } = useOrganization();
  const admin = role === OrganizationRole.ADMIN;
  // False when either the service's vault or the build's switch is off. Removing a key stays
  // possible then.
  const enabled = keyStorageAvailable(vaultEnabled);
  const [said, setSaid] = useState("");
  const [target, setTarget] = useState<FocusTarget>();
  // A row's focus effect depends on this function, so it keeps its identity between renders.
  const onFocused = useCallback(() => setTarget(undefined), []);
  const order = useKeyOrder(organizationId);

  // The order comes from the keys, not from the providers. A key whose provider isn't in the
  // providers' list gets no row, but it stays in `keys` and so in the order that is sent.
  const configured = keys.flatMap((credential) => {
    const provider = providers.find(({ id }) => id === credential.provider);
    return provider ? [{ provider, credential }] : [];
  });
  const others = providers.filter(({ id }) => !keys.some(({ provider }) => provider === id));
  const ids = configured.map(({ provider }) => provider.id);

  // `from` and `to` are positions in `ids`. With keys a, x, b and no provider for x, moving 0 to 1
  // gives x, b, a: the hidden key is kept.
  const moveProviderKey = (from: number, to: number) => {
    const moved = movedKeys(
      keys.map(({ provider }) => provider),
      ids,
      from,
      to,
    );
    const name = configured[from]?.provider.name;
    // Nothing is sent when the row stays where it is. Positions count from 0 but are announced
    // from 1, so a `to` of 0 in three rows reads "1st of 3".
    if (moved)
      order.change(moved, () => setSaid(`${name} moved to ${ordinalText(to + 1)} of ${configured.length}.`));
  };
  // Both lists share these. The focus needs provider and `hasKey` to match: after a key is added
  // for First, the target is First with a key, so its old row among the others doesn't take the
  // focus even if it is still there.
  const rowProps = (provider: ModelProvider, hasKey: boolean) => ({
    provider,
    organizationId,
    admin,
    enabled,
    focus: target?.provider === provider.id && target.hasKey === hasKey,
    onFocused,
    // A replaced key leaves the row in its list, and the target then names that same row.
    onChanged(text: string, nowHasKey: boolean) {
      setSaid(text);
      setTarget({ provider: provider.id, hasKey: nowHasKey });
    },
  });
  return (
    <>
      {admin && !enabled && (
        <p role="status" className="text-sm">
          Key storage is unavailable. You can remove saved keys, but adding or replacing a key is unavailable
          right now.
        </p>
      )}
      <SettingsSection title="Model providers" flat>
        <div className="grid gap-4">
          <p className="text-sm text-fg-secondary">
            Your organization’s requests to a provider use its key, and the provider bills your organization
            directly.
            {configured.length > 1 &&
              ` Where more than one can serve a request, Zumo tries them in this order${admin ? "; drag to change it" : ""}.`}
          </p>
          {order.error && <ErrorNotice variant="banner" error={order.error} />}
          {configured.length > 0 && (
            <ReorderableList
              label="Your keys"
              admin={admin}
              ids={ids}
              onMove={moveProviderKey}
              render={(index, handle, hold) => {
                // `ids` is made from `configured` one to one, so each index the list passes has an
                // entry here.
                const { provider, credential } = configured[index]!;
                return (
                  <ProviderKeyRow
                    {...rowProps(provider, true)}
                    credential={credential}
                    handle={handle}
                    onOpen={hold}
                    place={{ index, count: configured.length, move: (to) => moveProviderKey(index, to) }}
                  />
                );
              }}
            />
          )}
          {others.length > 0 && (
            <ul
              aria-label="Not configured"
              className={cn(
                cardVariants({ surface: "flat", padding: "none" }),
                "*:border-b *:border-line-subtle *:last:border-b-0",
              )}
            >
              {others.map((provider) => (
                <li key={provider.id}>
                  <ProviderKeyRow {...rowProps(provider, false)} />
                </li>
              ))}
            </ul>
          )}
          <p role="status" className="text-sm empty:sr-only">
            {said}
          </p>
          <p className="text-meta">
            Stored encrypted. Saved keys can’t be viewed. Zumo checks each key with its provider before saving
            it.
          </p>
        </div>
      </SettingsSection>
    </>
  );
}
