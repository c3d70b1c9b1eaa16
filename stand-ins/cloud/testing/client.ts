import type { DescService } from "@bufbuild/protobuf";
import { type Client, ConnectError, createClient } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-node";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";

/** A client of a running local cloud, over HTTP. */
export function clientOf<Service extends DescService>(
  service: Service,
  origin: string,
  token = "",
): Client<Service> {
  return createClient(
    service,
    createConnectTransport({
      httpVersion: "1.1",
      baseUrl: `${origin}/api`,
      interceptors: [
        (next) => (request) => {
          if (token) request.header.set("authorization", `Bearer ${token}`);
          return next(request);
        },
      ],
    }),
  );
}

/** Signs a person in with the code from the outbox and gives their session token. */
export async function signIn(origin: string, email = "maya@tidewater.example"): Promise<string> {
  const auth = clientOf(AuthService, origin);
  const { challenge } = await auth.requestCode({ email });
  return (await auth.verifyCode({ email, code: await lastCode(origin), challenge })).sessionToken;
}

/** The code of the newest mail in the outbox. */
export async function lastCode(origin: string): Promise<string> {
  const mails = (await (await fetch(`${origin}/dev/outbox`)).json()) as readonly { readonly code: string }[];
  return mails.at(-1)!.code;
}

/** The error that a call fails with. */
export async function failureOf(call: Promise<unknown>): Promise<ConnectError> {
  return ConnectError.from(
    await call.then(
      () => "no failure",
      (error: unknown) => error,
    ),
  );
}

/** The next message of a stream that goes on. */
export async function nextOf<Message>(stream: AsyncIterator<Message>): Promise<Message> {
  const { done, value } = await stream.next();
  if (done) throw new Error("The stream has ended.");
  return value;
}
