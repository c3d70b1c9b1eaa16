import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, onTestFinished, test } from "vitest";
import { chatDraftKey, readDraft, setDraft } from "~/pages/threads/data/drafts.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { IdeasGallery } from "./ideas-gallery.tsx";

test("a picked idea takes the place of the main chat's draft, which can be had back", async () => {
  const draft = chatDraftKey("studio");
  setDraft(draft, "Half a thought");
  onTestFinished(() => setDraft(draft, ""));
  render(
    <>
      <IdeasGallery workspaceId="studio" />
      <Toaster />
    </>,
  );
  const user = userEvent.setup();
  await user.click(screen.getByRole("button", { name: /^Make an image/ }));
  expect(readDraft(draft)).toContain("six small, boxy robots");
  await user.click(await screen.findByRole("button", { name: "Undo" }));
  expect(readDraft(draft)).toBe("Half a thought");
});
