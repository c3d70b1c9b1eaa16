/*
 * Connects people to outside services, separately for each organization. This takes two calls with
 * a page in between: startConnection stores an attempt and returns the page's address, and
 * finishConnection exchanges the attempt's id and ticket for a connection. The attempt must have
 * received its ticket by then, as an empty one is refused. A person holds at most one connection
 * per service and organization, and admins can turn a service off for new attempts.
 */
import { randomUUID } from "node:crypto";
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  ConnectionReturn,
  type ConnectionSchema,
  type ConnectionService,
  ConnectionState,
} from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { approveCall } from "../agent/asks.ts";
import { adminOf, type MemberCaller, memberOf, signedIn } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { outsideServices } from "../outside-services.ts";
import type { ConnectionRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

/**
 * Counted from the start of the attempt. One that is exactly ten minutes old can still be
 * finished.
 */
const attemptLifeMs = 10 * 60_000;

export function connectionService(cloud: Cloud): ServiceImpl<typeof ConnectionService> {
  const { state } = cloud;
  return {
    listProviders({ organizationId }, context) {
      const { organization, person } = connectedMember(cloud, context, organizationId);
      return {
        providers: outsideServices.map((provider) => {
          // Matched by person as well as organization, so members see their own connection and not
          // a colleague's. A service that is turned off stays in the list, along with the
          // connection it may have.
          const connection = state.connections.find(
            (one) =>
              one.personId === person.id &&
              one.organizationId === organizationId &&
              one.provider === provider.id,
          );
          return {
            ...provider,
            enabled: !organization.disabledProviders?.includes(provider.id),
            connection: connection && connectionMessage(connection),
          };
        }),
      };
    },

    startConnection({ organizationId, provider, returnTo, scheme, callId }, context) {
      const { organization, person } = connectedMember(cloud, context, organizationId);
      if (!outsideServices.some((one) => one.id === provider))
        throw refusal(Code.NotFound, "This service can no longer be connected.");
      if (organization.disabledProviders?.includes(provider))
        throw refusal(Code.FailedPrecondition, "An organization admin has turned this service off.");
      // The scheme becomes the beginning of the return address, so it must have the form of a
      // lowercase URI scheme: "my-app" passes, while "My-App", "1app" and an empty string don't.
      if (returnTo === ConnectionReturn.APP && !/^[a-z][a-z0-9+.-]*$/.test(scheme))
        throw refusal(Code.InvalidArgument, "This app can’t be returned to. Update Zumo and try again.");
      const id = randomUUID();
      state.connectionAttempts.push({
        id,
        personId: person.id,
        organizationId,
        provider,
        callId,
        returnAddress:
          returnTo === ConnectionReturn.APP
            ? `${scheme}://connections/finish`
            : "http://zumo.localhost/connections/finish",
        startedAt: cloud.now(),
        ticket: "",
        isUsed: false,
      });
      cloud.changed();
      return { authorizationUrl: `${cloud.origin()}/connect/${id}` };
    },

    finishConnection({ attemptId, ticket }, context) {
      const { person } = signedIn(cloud, context);
      // Only the person who began an attempt can finish it. The ticket must not be empty, because
      // a new attempt starts with an empty one and would otherwise match before the page had been
      // through.
      const attempt = state.connectionAttempts.find(
        (one) => one.id === attemptId && one.personId === person.id && ticket !== "" && one.ticket === ticket,
      );
      if (!attempt || attempt.isUsed || cloud.now() - attempt.startedAt > attemptLifeMs)
        throw refusal(Code.NotFound, "This connection was finished already or took too long.");
      // An attempt works once. A second call with the same ticket gets the same refusal as one
      // that came too late.
      attempt.isUsed = true;
      const { organizationId, provider } = attempt;
      const connection = {
        id: randomUUID(),
        personId: person.id,
        organizationId,
        provider,
        account: person.email,
      };
      // Keeps the connections that differ in person, organization or service, so connecting again
      // replaces the earlier one under a new id.
      state.connections = [
        ...state.connections.filter(
          (one) =>
            one.personId !== person.id || one.organizationId !== organizationId || one.provider !== provider,
        ),
        connection,
      ];
      cloud.changed("connections");
      // Comes after the connection is stored, so that a call which was waiting for it can find it
      // when it goes on.
      if (attempt.callId) approveCall(cloud, attempt.callId);
      return { connection: connectionMessage(connection) };
    },

    setProviderEnabled({ organizationId, provider, enabled }, context) {
      // Refuses an organization without the connections feature, even for its admins; adminOf then
      // checks the role.
      connectedMember(cloud, context, organizationId);
      const { organization } = adminOf(cloud, context, organizationId);
      const others = organization.disabledProviders?.filter((one) => one !== provider) ?? [];
      organization.disabledProviders = enabled ? others : [...others, provider];
      cloud.changed();
      return {};
    },

    disconnectConnection({ connectionId }, context) {
      const { person } = signedIn(cloud, context);
      // Somebody else's connection gets the same answer as one that is gone, and the state stays
      // as it was.
      if (!state.connections.some((one) => one.id === connectionId && one.personId === person.id))
        throw refusal(Code.NotFound, "This service is disconnected already.");
      state.connections = state.connections.filter((one) => one.id !== connectionId);
      cloud.changed("connections");
      return {};
    },
  };
}

/**
 * The entry check of each method that is given an organization: the caller must be a member, and
 * the organization must have the feature.
 */
function connectedMember(cloud: Cloud, context: HandlerContext, organizationId: string): MemberCaller {
  const caller = memberOf(cloud, context, organizationId);
  if (!caller.organization.features.includes("connections"))
    throw refusal(Code.FailedPrecondition, "Connections aren’t on for this organization.");
  return caller;
}

function connectionMessage(connection: ConnectionRecord): MessageInitShape<typeof ConnectionSchema> {
  // Disconnecting deletes the record, so one that exists is reported as active. The name is
  // undefined if the service is no longer among those offered.
  return {
    id: connection.id,
    account: connection.account,
    status: ConnectionState.ACTIVE,
    providerName: outsideServices.find((one) => one.id === connection.provider)?.name,
  };
}
