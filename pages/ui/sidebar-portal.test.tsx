import { render } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import { type SidebarContent, SidebarPortal, SidebarSlotContext } from "./sidebar-portal.tsx";

function Shell({ pages }: { readonly pages: readonly string[] }) {
  const [target, setTarget] = useState<Element | null>(null);
  const [content, setContent] = useState<SidebarContent>();
  return (
    <SidebarSlotContext value={{ target, setContent, close: () => {} }}>
      <nav ref={setTarget} aria-label={content?.label} />
      {pages.map((page) => (
        <SidebarPortal key={page} label={page}>
          {() => <span>{page} folders</span>}
        </SidebarPortal>
      ))}
    </SidebarSlotContext>
  );
}

test("a page that goes leaves the sidebar to the one that came after it", () => {
  const { getByRole, rerender } = render(<Shell pages={["Finder"]} />);
  expect(getByRole("navigation").textContent).toBe("Finder folders");
  rerender(<Shell pages={["Finder", "Library"]} />);
  rerender(<Shell pages={["Library"]} />);
  expect(getByRole("navigation").getAttribute("aria-label")).toBe("Library");
  rerender(<Shell pages={[]} />);
  expect(getByRole("navigation").getAttribute("aria-label")).toBeNull();
});
