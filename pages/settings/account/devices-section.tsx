/*
 * Lists where the person is signed in and lets them end one of those sign-ins, or all but this
 * one. Rows come from devicesQuery, with the current device first and the list cut short until
 * expanded. Signing out one device is a mutation that edits the cached list on success and fetches
 * it again on failure. Signing out the others goes through a confirmation dialog and has its own
 * call.
 */
import { queryOptions, useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useId, useRef, useState } from "react";
import { ClientKind, type SignedInDevice } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { ComputerIcon, iconSize, PhoneIcon, TabletIcon, TerminalIcon, WebIcon } from "~/pages/ui/icons.tsx";
import { QueryState } from "~/pages/ui/query-state.tsx";
import { SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { deviceActivity, deviceName } from "./device-texts.ts";

const devicesQuery = queryOptions({
  queryKey: queryKeys.devices(),
  // Passing the signal on lets cancelQueries abort the request itself when a device has just been
  // signed out.
  queryFn: ({ signal }) => authClient.listDevices({}, { signal }),
});

/**
 * With five devices, three rows show above "Show all 5 devices"; with three or fewer there is no
 * such button.
 */
const shownAtFirst = 3;

/** Where the person is signed in, and the way to end it there. */
export function DevicesSection() {
  const queries = useQueryClient();
  const list = useQuery(devicesQuery);
  const rowsId = useId();
  const [isExpanded, setExpanded] = useState(false);
  const [isAsking, setAsking] = useState(false);
  // Wraps the place of the inline error and stays rendered when there is none, so useLateFailure
  // has an element to go by as long as the section is mounted.
  const notice = useRef<HTMLDivElement>(null);
  const tellLate = useLateFailure(notice);
  // One mutation serves all rows. While it runs every sign-out button is disabled, and its
  // variables tell which row shows as pending.
  const signOut = useMutation({
    // The device's id is part of the key, so attempts on different devices are kept apart.
    mutationFn: ({ id }: SignedInDevice) =>
      doOnce(`sign out ${id}`, () => authClient.signOutDevice({ deviceId: id }), isNotFound),
    async onSuccess(_answer, device) {
      toast(`${deviceName(device)} signed out`);
      // An answer that is under way still has the device.
      await queries.cancelQueries({ queryKey: devicesQuery.queryKey });
      // Takes the row out without another fetch. If nothing is cached, the updater returns
      // undefined and the cache is left alone.
      queries.setQueryData(
        devicesQuery.queryKey,
        (known) => known && { ...known, devices: known.devices.filter(({ id }) => id !== device.id) },
      );
    },
    onError(error, device) {
      tellLate(`${deviceName(device)} wasn’t signed out`, error);
      // It may have signed itself out.
      return queries.invalidateQueries({ queryKey: devicesQuery.queryKey });
    },
  });
  // Subtracting the flags as 1 and 0 puts the current device first, and the stable sort keeps the
  // others in the server's order: A, this one, C becomes this one, A, C. toSorted makes a copy,
  // which matters because the array belongs to the query cache.
  const devices = (list.data?.devices ?? []).toSorted((a, b) => Number(b.current) - Number(a.current));
  // Decides whether the button for signing out all others is shown; it would do nothing with this
  // device alone.
  const others = devices.filter(({ current }) => !current);
  return (
    <>
      <SettingsSection
        title="Devices"
        action={
          others.length > 0 && (
            <Button variant="secondary" size="sm" onClick={() => setAsking(true)}>
              Sign out all other devices
            </Button>
          )
        }
      >
        <QueryState
          query={list}
          pending={
            <Skeleton label="Loading devices">
              <SkeletonRows count={3} size="card" />
            </Skeleton>
          }
          error="page"
        >
          <ul id={rowsId} className="*:border-b *:border-line-subtle *:last:border-b-0">
            {devices.slice(0, isExpanded ? undefined : shownAtFirst).map((device) => (
              <DeviceRow key={device.id} device={device} now={list.dataUpdatedAt}>
                {!device.current && (
                  <Button
                    variant="secondary"
                    size="sm"
                    aria-label={`Sign out ${deviceName(device)}`}
                    disabled={signOut.isPending}
                    pending={signOut.isPending && signOut.variables.id === device.id}
                    onClick={() => signOut.mutate(device)}
                  >
                    Sign out
                  </Button>
                )}
              </DeviceRow>
            ))}
          </ul>
          {devices.length > shownAtFirst && (
            <div className="px-4 py-2">
              <ShowMore open={isExpanded} onOpenChange={setExpanded} controls={rowsId}>
                {isExpanded ? "Show fewer" : `Show all ${devices.length} devices`}
              </ShowMore>
            </div>
          )}
        </QueryState>
        <ConfirmDialog
          open={isAsking}
          onOpenChange={setAsking}
          title="Sign out all other devices?"
          description="Every other browser and app signed in to your account is signed out at once and needs to sign in again. This device stays signed in."
          action="Sign out other devices"
          onConfirm={async () => {
            await authClient.signOutOtherDevices({});
            // Comes after the await, so a failed call rejects to the dialog and no success is
            // announced.
            toast("Other devices signed out");
          }}
        />
      </SettingsSection>
      <div ref={notice}>
        {signOut.error && <ErrorNotice variant="banner" error={signOut.error} className="mt-4" />}
      </div>
    </>
  );
}

interface DeviceRowProps {
  readonly device: SignedInDevice;
  /**
   * When the list was last updated, in milliseconds, not the clock at render; ages are counted
   * from it and don't shift between renders of the same data.
   */
  readonly now: number;
  /** What can be done about it. */
  readonly children: ReactNode;
}

/**
 * The sign-out button is passed in as children, so the row needs to know nothing of the mutation.
 * For the current device the children are false, and React renders nothing in that place.
 */
function DeviceRow({ device, now, children }: DeviceRowProps) {
  return (
    <li className="flex items-center gap-3 p-4">
      <span aria-hidden className="shrink-0 text-fg-secondary">
        <DeviceIcon device={device} />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-2 text-row-title">
          <span className="min-w-0 wrap-anywhere">{deviceName(device)}</span>
          {device.current && <Chip variant="tag">This device</Chip>}
        </div>
        <div className="mt-1 text-meta">{deviceActivity(device, now)}</div>
      </div>
      {children}
    </li>
  );
}

function DeviceIcon({ device: { client, model } }: { readonly device: SignedInDevice }) {
  const size = iconSize.lg;
  switch (client) {
    case ClientKind.BROWSER:
      return <WebIcon size={size} />;
    case ClientKind.IOS:
      // Needs the exact text "iPad"; another model, or none, gets the phone.
      return model === "iPad" ? <TabletIcon size={size} /> : <PhoneIcon size={size} />;
    case ClientKind.CLI:
      return <TerminalIcon size={size} />;
    // Desktop, unspecified and unknown clients share the computer icon, so a row has an icon
    // whatever the server sends.
    case ClientKind.DESKTOP:
    case ClientKind.UNSPECIFIED:
    default:
      return <ComputerIcon size={size} />;
  }
}
