import { ConnectionReturn } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { connectionClient } from "~/pages/api/clients/connection.ts";
import { appScheme, openExternalUrl } from "~/pages/platform/media.ts";
import { buttonVariants } from "~/pages/ui/button.tsx";

interface NewConnection {
  readonly organizationId: string;
  /** The outside app. */
  readonly provider: string;
  /** The agent's call that waits for it. */
  readonly callId?: string;
}

/** Sends the person to the sign-in of an outside app. What comes of it is told elsewhere. */
export async function startConnection({ organizationId, provider, callId = "" }: NewConnection) {
  const call = connectionClient.startConnection({
    organizationId,
    provider,
    returnTo: appScheme ? ConnectionReturn.APP : ConnectionReturn.WEB,
    scheme: appScheme ?? "",
    callId,
  });
  const find = async (): Promise<string> => (await call).authorizationUrl;
  const opened: boolean = await openExternalUrl(find);
  return { url: await find(), opened };
}

interface StartStatusProps {
  readonly name: string;
  readonly url: string;
  readonly opened: boolean;
  /** Says how it goes on in the browser. */
  readonly children: string;
}

export function StartStatus({ name, url, opened, children }: StartStatusProps) {
  return (
    <div role="status" className="flex flex-wrap items-center gap-3 text-sm text-fg-secondary">
      {opened ? children : `Your browser didn’t open the sign-in for ${name}.`}
      {!opened && (
        <a
          href={url}
          target="_blank"
          rel="noopener noreferrer"
          className={buttonVariants({ variant: "secondary", size: "sm" })}
        >
          Open sign-in
        </a>
      )}
    </div>
  );
}
