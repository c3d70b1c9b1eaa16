import { createContext } from "react";
import { sessionClient } from "~/pages/api/clients/session.ts";

export type SessionClient = typeof sessionClient;

/** Through which conversations are read and written; simulated states hand in their own. */
export const SessionClientContext = createContext<SessionClient>(sessionClient);
