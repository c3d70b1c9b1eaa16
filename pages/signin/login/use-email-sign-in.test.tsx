/*
 * Drives useEmailSignIn through lost answers, a change of address and a reload, with the client's
 * calls replaced by spies and the clock by fake timers. Each test opens the hook with openLogin,
 * acts on result.current and moves time on with pass. The reload test opens several hooks one
 * after another and relies on the session storage they share.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { onlineManager, QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  RequestCodeResponseSchema,
  VerifyCodeResponseSchema,
} from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { useEmailSignIn } from "./use-email-sign-in.ts";

beforeEach(() => void vi.useFakeTimers());
// A code kept by one test would otherwise put the next hook that opens with an empty address
// straight on the code step.
afterEach(() => {
  vi.useRealTimers();
  sessionStorage.clear();
});

/**
 * A request that got no answer from the service. Unlike the refusals below, it carries no
 * x-request-id, and its cause is the kind of error that a failed fetch throws.
 */
const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError("Failed to fetch"));

function openLogin(address = "maya@tidewater.example") {
  // By default React Query pauses mutations while offline. With "always" the request runs and
  // fails, which the test without a network needs.
  const cache = new QueryClient({ defaultOptions: { mutations: { networkMode: "always" } } });
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  const { result } = renderHook(() => useEmailSignIn(address, () => undefined), { wrapper });
  // Takes seconds. Even pass(0) is of use, as it lets settled promises reach the hook.
  return { result, pass: (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000)) };
}

test("a code whose request lost its answer is replaced by one that works", async () => {
  // A wait of 30 seconds is no longer than the hook's own resend wait. Together with the
  // unanswered request before it, that tells the hook that a code was sent.
  const tooSoon = new ConnectError("Wait a moment.", Code.ResourceExhausted, {
    "retry-after": "30",
    "x-request-id": "1",
  });
  // One call of requestCode uses up the first two answers, because the lost request is repeated
  // within it. The third answer is for the replacement.
  const ask = vi
    .spyOn(authClient, "requestCode")
    .mockRejectedValueOnce(lost)
    .mockRejectedValueOnce(tooSoon)
    .mockResolvedValue(create(RequestCodeResponseSchema, { challenge: "second" }));
  const verify = vi.spyOn(authClient, "verifyCode").mockResolvedValue(create(VerifyCodeResponseSchema));
  const { result, pass } = openLogin();

  act(() => result.current.requestCode());
  await pass(1);
  expect(result.current).toMatchObject({ step: "code", errorText: undefined });
  expect(result.current.brokenOffText).toMatch(/this code won’t work/);
  act(() => result.current.setCode("111111"));
  // Six digits aren't enough here: the challenge is empty until the replacement is answered.
  expect(result.current.canSubmit).toBe(false);

  // The wait runs out and the hook asks by itself. The new code step starts with an empty field,
  // so the digits of the dead code are gone.
  await pass(30);
  expect(ask).toHaveBeenCalledTimes(3);
  expect(result.current.code).toBe("");
  act(() => result.current.setCode("222222"));
  expect(result.current.canSubmit).toBe(true);
  act(() => result.current.verify());
  await pass(0);
  expect(verify).toHaveBeenCalledWith({
    email: "maya@tidewater.example",
    code: "222222",
    challenge: "second",
  });
});

test("a code that was taken though the answer got lost is replaced by another one", async () => {
  const spent = new ConnectError("This code no longer works.", Code.InvalidArgument, { "x-request-id": "1" });
  const ask = vi
    .spyOn(authClient, "requestCode")
    .mockResolvedValue(create(RequestCodeResponseSchema, { challenge: "sent" }));
  // The first attempt loses its answer and the repeat is refused. The hook takes this for a spent
  // code and not for a mistyped one, so no error shows.
  vi.spyOn(authClient, "verifyCode").mockRejectedValueOnce(lost).mockRejectedValue(spent);
  const { result, pass } = openLogin();
  act(() => result.current.requestCode());
  await pass(10);
  act(() => result.current.setCode("111111"));
  act(() => result.current.verify());
  await pass(1);
  expect(result.current).toMatchObject({ step: "code", code: "", errorText: undefined });
  expect(result.current.brokenOffText).toMatch(/this code won’t work/);
  // With the 10 seconds and the 1 second before, this makes 31, just past the 30 that the first
  // code started.
  await pass(20);
  expect(ask).toHaveBeenCalledTimes(2);
  // No request for a code went unanswered, so there is no word of two codes either.
  expect(result.current.brokenOffText).toBeUndefined();
});

test("who first tried without a network hears nothing of a second code", async () => {
  vi.spyOn(authClient, "requestCode")
    .mockRejectedValueOnce(lost)
    .mockResolvedValue(create(RequestCodeResponseSchema, { challenge: "only" }));
  const { result, pass } = openLogin();
  // Known to be offline, the hook doesn't note the failed request as unanswered. Otherwise the
  // later code would come with the text about using the newer one.
  onlineManager.setOnline(false);
  act(() => result.current.requestCode());
  await pass(1);
  expect(result.current.errorText).toBeDefined();
  onlineManager.setOnline(true);
  act(() => result.current.requestCode());
  await pass(1);
  expect(result.current).toMatchObject({ step: "code", errorText: undefined, brokenOffText: undefined });
});

test("whoever turns to another address stays in its field when the last one is answered", async () => {
  // Two seconds leave room to act between a request and its answer.
  const ask = vi.spyOn(authClient, "requestCode").mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 2000));
    return create(RequestCodeResponseSchema, { challenge: "sent" });
  });
  const { result, pass } = openLogin("maya@tidewater.exampl");
  act(() => result.current.requestCode());
  await pass(1);
  // The answer that comes a second later is for the old address, so isAwaited turns it down and
  // the step stays.
  act(() => result.current.setAddress("maya@tidewater.example"));
  await pass(2);
  expect(result.current).toMatchObject({ step: "email", canSubmit: true });

  act(() => result.current.requestCode());
  await pass(3);
  expect(result.current.step).toBe("code");
  act(() => result.current.requestCode());
  await pass(1);
  // This time the address is the same, but the request was made on the code step. Comparing the
  // step as well is what keeps its answer from leading back there.
  act(() => result.current.changeAddress());
  await pass(2);
  expect(result.current).toMatchObject({ step: "email", canSubmit: true });
  expect(ask).toHaveBeenCalledTimes(3);
});

test("a code that is on its way outlasts a reload", async () => {
  const answer = create(RequestCodeResponseSchema, { challenge: "sent" });
  vi.spyOn(authClient, "requestCode").mockResolvedValue(answer);
  const verify = vi.spyOn(authClient, "verifyCode").mockResolvedValue(create(VerifyCodeResponseSchema));
  const before = openLogin();
  act(() => before.result.current.requestCode());
  await before.pass(10);

  // Stands for the reloaded page: the empty address makes the hook read the kept code. Ten of its
  // 30 seconds are over, which leaves 20.
  const { result, pass } = openLogin("");
  expect(result.current).toMatchObject({ step: "code", address: "maya@tidewater.example", secondsLeft: 20 });
  act(() => result.current.setCode("123456"));
  act(() => result.current.verify());
  await pass(0);
  expect(verify).toHaveBeenCalledWith({
    email: "maya@tidewater.example",
    code: "123456",
    challenge: "sent",
  });
  // Also drops the kept code, so the next hook has nothing to resume and begins with the address.
  act(() => result.current.changeAddress());
  expect(openLogin("").result.current.step).toBe("email");
});
