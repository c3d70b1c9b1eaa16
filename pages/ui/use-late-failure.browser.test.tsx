/*
 * Scrolls a page to a given place, lets a change fail, and checks whether a toast reports it. It
 * needs real layout, because the answer comes from measured positions.
 */
import { render } from "@testing-library/react";
import { useRef } from "react";
import { expect, test } from "vitest";
import { toast, Toaster } from "./toast.tsx";
import { useLateFailure } from "./use-late-failure.ts";

interface PageProps {
  readonly what: string;
  readonly isBelow: boolean;
}

/** Its notice stands above a long list, or below it. */
function Page({ what, isBelow }: PageProps) {
  const notice = useRef<HTMLDivElement>(null);
  const tellLate = useLateFailure(notice);
  const place = <div ref={notice} />;
  return (
    <main style={{ height: 300, overflowY: "auto" }}>
      <h1 style={{ margin: 0, height: 40 }}>Members</h1>
      {!isBelow && place}
      <button type="button" style={{ height: 1000 }} onClick={() => tellLate(what, new Error("No."))}>
        Change it
      </button>
      {isBelow && place}
      <footer style={{ height: 100 }} />
    </main>
  );
}

// The notice's place is about 40 px down, or about 1040 when below. Scrolled by 39, it is 1 px
// under the top edge, but a 48 px notice would come in above that, so the toast is due. Scrolling
// by 900 stops near 840, which puts the lower place at about 200 of 300 px: in view.
test.each([
  ["above the list, at its start", { isBelow: false, scrolled: 0, isTold: false }],
  ["above the list, where it comes in out of view", { isBelow: false, scrolled: 39, isTold: true }],
  ["above the list, at its end", { isBelow: false, scrolled: 900, isTold: true }],
  ["below the list, at its start", { isBelow: true, scrolled: 0, isTold: true }],
  ["below the list, at its end", { isBelow: true, scrolled: 900, isTold: false }],
])(
  "a toast tells of a failure if its notice is out of view: %s",
  async (what, { scrolled, isTold, isBelow }) => {
    const { getByRole, queryAllByText, findAllByText } = render(
      <>
        <Page what={what} isBelow={isBelow} />
        <Toaster />
      </>,
    );
    getByRole("main").scrollTop = scrolled;
    getByRole("button").click();
    // Raised after the failure's toast, so once this one shows, a missing failure toast was never
    // raised and isn't just slow.
    toast(`After ${what}`);
    await findAllByText(`After ${what}`);
    // A string has to match the whole text, so the `After …` toast doesn't count here.
    expect(queryAllByText(what).length > 0).toBe(isTold);
  },
);
