import "~/pages/ui/styles.css";
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { ApprovalCardKind, ApprovalSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { ApprovalsCard } from "./approvals-card.tsx";

test("what is to be paid for can be allowed also when it has a long name", () => {
  const title = "The set table in the first light of the morning, seen from the window";
  const approval = create(ApprovalSchema, {
    id: "paid",
    card: { kind: ApprovalCardKind.WORK, work: { files: [{ title, nanousd: 1n }] } },
  });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <div data-testid="chat" style={{ width: 360 }}>
        <ApprovalsCard workspaceId="" approvals={[approval]} onDone={() => undefined} />
      </div>
    </QueryClientProvider>,
  );
  screen.getByText(title);
  const endOf = (element: HTMLElement) => element.getBoundingClientRect().right;
  expect(endOf(screen.getByRole("button", { name: "Allow" }))).toBeLessThan(
    endOf(screen.getByTestId("chat")),
  );
});
