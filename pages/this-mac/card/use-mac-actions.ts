/*
 * Gathers what can be asked of a Mac into one object, so that whoever shares it sees the same
 * pending and error states. Most entries are plain mutations; switching goes through the leaving
 * hook, which may put a question first. Removing kept files has a hook of its own, which remembers
 * each file beyond the end of its request. The combined error leaves out connecting, whose error
 * stays on its own mutation.
 */
import { type UseMutationResult, useMutation } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import type { LocalComputerItem } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { localComputerClient } from "~/pages/api/clients/local-computer.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { loadDocument } from "~/pages/base/use-entrance.ts";
import { useSwitching } from "~/pages/base/use-switching.ts";
import { toOtherOrganization, useLeaving } from "~/pages/ui/use-leaving.tsx";

/** The daemon lists a removed file until it has looked again. */
const removedListedMs = 30_000;

interface ConnectRequest {
  readonly workspaceId: string;
  /** Takes this Mac out of where it is. */
  readonly replace: boolean;
  /** The files that go with that, as the person confirmed them. */
  readonly discardKept?: string;
}

export type MacActions = ReturnType<typeof useMacActions>;

/** Everything the person can ask of this Mac. */
export function useMacActions() {
  const connect = useMutation({
    mutationFn: (request: ConnectRequest) => localComputerClient.connectLocalComputer(request),
  });
  const leaving = useLeaving(toOtherOrganization);
  const switchTo = useSwitching(leaving);
  const openItem = useMutation({
    mutationFn: (item: LocalComputerItem) => localComputerClient.openLocalComputerItem({ item }),
  });
  const showMenuBar = useMutation({
    mutationFn: () => localComputerClient.setLocalComputerMenuBar({ shown: true }),
  });
  const install = useMutation({ mutationFn: () => localComputerClient.installLocalComputerTools({}) });
  const keptFiles = useKeptFileRemoval();
  return {
    connect,
    /** Opens the app again where this Mac belongs. */
    switchTo: (workspaceId: string) =>
      switchTo(
        (session) => session.activeWorkspaceId === workspaceId,
        () => workspaceClient.selectWorkspace({ workspaceId }),
        () => loadDocument(window.location.pathname),
      ),
    isSwitching: leaving.isPending,
    /** Asked before the switch; stands beside its button. */
    question: leaving.question,
    openItem,
    /** That item is being opened. */
    isOpening: (item: LocalComputerItem) => isPendingWith(openItem, item),
    showMenuBar,
    install,
    keptFiles,
    isBusy: connect.isPending || leaving.isPending,
    error: [leaving, openItem, showMenuBar, install, keptFiles].find(({ error }) => error)?.error,
  };
}

/**
 * A key enters the set when its request starts and leaves at once if that fails. After a success
 * it stays for another 30 seconds, because the file can still be listed and would otherwise look
 * untouched.
 */
function useKeptFileRemoval() {
  const [removing, setRemoving] = useState<ReadonlySet<string>>(new Set());
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>());
  useEffect(() => {
    // The set is changed in place and never replaced, so the cleanup at unmount also clears timers
    // that were added long after this line ran.
    const running = timers.current;
    return () => running.forEach(clearTimeout);
  }, []);
  // Works from the latest set, so that removals that overlap don't undo each other's changes.
  const letGo = (key: string) => setRemoving((keys) => new Set([...keys].filter((one) => one !== key)));
  // Callbacks given here run for each call, even when a later one has started, so every key is
  // released. The error, in contrast, is that of the latest call.
  const removal = useMutation({
    mutationFn: (key: string) => localComputerClient.removeLocalDriveKeptFile({ key }),
    onMutate: (key) => setRemoving((keys) => new Set(keys).add(key)),
    onError: (_error, key) => letGo(key),
    onSuccess: (_answer, key) => void timers.current.add(setTimeout(() => letGo(key), removedListedMs)),
  });
  return { isRemoving: (key: string) => removing.has(key), remove: removal.mutate, error: removal.error };
}

function isPendingWith<Variables>(
  { isPending, variables }: Pick<UseMutationResult<unknown, Error, Variables>, "isPending" | "variables">,
  wanted: Variables,
): boolean {
  // Compares by identity, which suits enum values. The mutation holds the variables of its latest
  // call only, so an earlier item that is still opening reads as not pending.
  return isPending && variables === wanted;
}
