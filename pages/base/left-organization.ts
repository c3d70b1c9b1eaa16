import { useQuery } from "@tanstack/react-query";
import { useEffect, useSyncExternalStore } from "react";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import {
  openOrganizationClearedAt,
  readOpenOrganization,
  subscribeOpenOrganization,
  writeOpenOrganization,
} from "./open-organization.ts";
import { parseRecord } from "./records.ts";

interface Organization {
  readonly id: string;
  readonly name: string;
}

interface LeftOrganization {
  /** The organization that was open here and that the person is no longer in. */
  readonly left?: Organization;
  /** The answer is not final yet, or the person has left: nothing may act on the organization. */
  readonly held: boolean;
  readonly checking: boolean;
  readonly failed: boolean;
}

const settled: LeftOrganization = { held: false, checking: false, failed: false };

/** Tells whether the person was removed from the organization that this device last had open. */
export function useLeftOrganization(enabled = true): LeftOrganization {
  const session = useQuery(sessionQuery);
  const userId = session.data?.user?.id ?? "";
  const list = useQuery({ ...organizationsQuery, enabled: enabled && !!userId });
  const record = useSyncExternalStore(subscribeOpenOrganization, readOpenOrganization, () => "");

  const active = list.data?.organizations.find(({ id }) => id === session.data?.activeOrganizationId);
  const { id: activeId, name: activeName } = active ?? {};
  const fetchedAt = Math.min(session.dataUpdatedAt, list.dataUpdatedAt);
  useEffect(() => {
    if (!userId || !activeId || !activeName || fetchedAt <= openOrganizationClearedAt()) return;
    const text = JSON.stringify({ user: userId, id: activeId, name: activeName });
    if (text !== readOpenOrganization()) writeOpenOrganization(text);
  }, [userId, activeId, activeName, fetchedAt]);

  const remembered = rememberedFor(userId, record);
  const isOpen = !enabled || !remembered || !!active;
  const isUnsettled = !isOpen && list.dataUpdatedAt < session.dataUpdatedAt;
  const { refetch } = list;
  useEffect(() => {
    if (isUnsettled) void refetch({ cancelRefetch: false });
  }, [isUnsettled, refetch]);

  if (isOpen) return settled;
  if (!list.data || isUnsettled) {
    const failed = list.errorUpdatedAt > list.dataUpdatedAt;
    return { held: true, checking: !failed, failed };
  }
  const isMember = list.data.organizations.some(({ id }) => id === remembered.id);
  return isMember ? settled : { ...settled, left: remembered, held: true };
}

function rememberedFor(userId: string, record: string): Organization | undefined {
  const { user, id, name } = parseRecord(record) ?? {};
  if (!userId || user !== userId) return undefined;
  return typeof id === "string" && typeof name === "string" ? { id, name } : undefined;
}
