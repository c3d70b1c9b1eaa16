/*
 * Runs the whole interview in a rendered page against a test cloud, with faults switched on for
 * single calls. Both tests walk through the questions, tear the page down midway and open it again
 * as the same person, to show that answers survive and nothing is done twice. The order of faults
 * matters: each `setFaults` replaces the set before it, and a call must have succeeded wherever
 * the page needs its result first.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { userClient } from "~/pages/api/clients/user.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { OnboardingInterview } from "./onboarding-interview.tsx";

/**
 * Shared by both tests, so people, organizations and invitations add up. Hence the tests look at
 * the last entry or filter by organization.
 */
const running = testCloud();

/**
 * Signs in, starts the onboarding and renders the interview. A second call within a test stands
 * for coming back, as the cloud keeps its state while the page and its query client are new.
 */
async function interview() {
  connectPage(running.origin, await signIn(running.origin, "noor@brightwater.example"));
  const { workspaceId } = await userClient.startOnboarding({});
  const organization = running.cloud.state.organizations.at(-1)!;
  const leave = vi.fn();
  // Each media query matches, a wish for reduced motion included.
  vi.spyOn(window, "matchMedia").mockReturnValue({ matches: true } as MediaQueryList);
  // Opens no real window, and returns null as a browser does when it blocks one.
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  const queries = new AppQueryClient();
  render(
    <QueryClientProvider client={queries}>
      <OnboardingInterview
        botName="Pip"
        image="data:,"
        mac={undefined}
        enrollable={false}
        organizationId={organization.id}
        site={async () => {}}
        start={async () => ({ workspaceId })}
        finish={() => userClient.completeOnboarding({ agentName: "Pip" })}
        leave={leave}
        corner={document.body}
        onEnd={() => {}}
      />
    </QueryClientProvider>,
  );
  return { organization, leave, opened, queries };
}

const press = async (name: string | RegExp) => userEvent.click(await screen.findByRole("button", { name }));

/**
 * Enter submits the form around the field. The text goes through the key syntax of user-event, so
 * braces and square brackets in it would be read as keys.
 */
async function write(question: string, text: string): Promise<void> {
  await userEvent.type(await screen.findByLabelText(question), `${text}{Enter}`);
}

test("a turn, invitations and a checkout that fail are told, and can be tried again", async () => {
  // Set before the page opens, so that the very first turn fails.
  running.setFaults({ "UserService/InterviewTurn": { code: "unavailable" } });
  await interview();
  await screen.findByRole("button", { name: "Finish setup" });
  // Drops the fault of the turn, so the next try succeeds, and prepares the one for the checkout.
  running.setFaults({ "BillingService/CreateCheckout": { code: "unavailable" } });
  // The button has taken the focus by itself, so Enter alone is enough to try again.
  expect(screen.getByRole("button", { name: "Try again" })).toBe(document.activeElement);
  await userEvent.keyboard("{Enter}");

  // The service has taken the answer when its words break off, and must not take it for the next question.
  const askForTurn = userClient.interviewTurn;
  // Only the next call breaks off, after passing on one event of the real stream. Later calls
  // reach the service as usual.
  vi.spyOn(userClient, "interviewTurn").mockImplementationOnce(async function* breakOff(...turn) {
    for await (const event of askForTurn(...turn)) {
      yield event;
      throw new ConnectError("", Code.Unavailable);
    }
  });
  await write("Hi, I’m Pip. What should I call you?", "Noor");
  await press("Try again");
  for (const question of [
    "What do you make most?",
    "And what is your studio called?",
    "What should we make first?",
  ]) {
    // Waiting for the question first keeps the click from landing on the Skip button of the one
    // before.
    await screen.findByText(question);
    await press("Skip");
  }
  // Left without Enter, so the address is typed but not sent when the page goes away.
  await userEvent.type(await screen.findByLabelText("Emails to invite"), "ada@acme.example, ");
  // As a reload does.
  cleanup();
  running.pass(60_000);
  const { organization, leave, opened } = await interview();
  // The person already fills the only place, so both invitations fail for the same reason.
  organization.memberLimit = 1;
  // Continues the text that was kept, whose comma separates the two addresses.
  await write("Emails to invite", "ben@acme.example");
  await screen.findByRole("button", { name: /^Pro/ });
  // Nothing that the service puts off, however often, may hold up the invitations, or the way on.
  const busy = { code: "unavailable", headers: { "retry-after": "1", "x-zumo-error-code": "busy" } };
  // Set only now, because the Pro button had to be on the page before the offering could fail.
  running.setFaults({
    "BillingService/CreateCheckout": { code: "unavailable" },
    "BillingService/GetOffering": busy,
    "WorkspaceService/ListWorkspaces": busy,
  });
  await press(/^Pro/);

  // Both addresses stand in one text, and one "Not sent" follows, since alike failures share a
  // card.
  await screen.findByText("ada@acme.example, ben@acme.example");
  expect(screen.getAllByText("Not sent")).toHaveLength(1);
  // The onboarding is complete although neither the invitations nor the checkout worked.
  expect(running.cloud.state.people.at(-1)).toMatchObject({ name: "Noor", needsOnboarding: false });
  expect(opened).not.toHaveBeenCalled();
  running.setFaults({});
  await press("Continue to checkout");
  // A name given as a string has to match in full, so this isn't "Continue to checkout". The plain
  // button appears once the checkout has opened.
  await press("Continue");
  expect(opened).toHaveBeenCalledOnce();
  expect(leave).toHaveBeenCalledOnce();
});

test("whoever is interrupted while their studio is set up has invited everybody once, and then meets their bot", async () => {
  // Completing fails while the rest works, so the interview reaches its end and then stops with an
  // error.
  running.setFaults({ "UserService/CompleteOnboarding": { code: "unavailable" } });
  await interview();
  for (const question of ["What should I call you", "What do you make", "your studio called", "make first"]) {
    await screen.findByText(new RegExp(question));
    await press("Skip");
  }
  await write("Emails to invite", "ada@acme.example");
  await press("Free for now");
  await screen.findByRole("button", { name: "Try again" });
  cleanup();

  running.setFaults({});
  running.pass(60_000);
  const { leave, organization, queries } = await interview();
  // No button is pressed here: the set-up resumes after the return, and a clean outcome leaves by
  // itself.
  await waitFor(() => expect(leave).toHaveBeenCalledOnce());
  // The workspaces are already in the cache with the bot's name when the page is left.
  expect(queries.getQueryData(workspacesQuery.queryKey)?.workspaces).toMatchObject([{ agentName: "Pip" }]);
  const { invitations } = running.cloud.state;
  // One invitation in all shows that the second run didn't invite Ada again.
  expect(invitations.filter(({ organizationId }) => organizationId === organization.id)).toHaveLength(1);
});
