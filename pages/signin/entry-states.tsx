import { EntryPage, EntryScreen } from "~/pages/ui/entry-screen.tsx";
import { Spinner } from "~/pages/ui/button.tsx";

/** While a session loads or the page is on its way elsewhere. */
export function AuthLoadingScreen() {
  return (
    <EntryPage busy>
      <Spinner size="lg" label="Loading" />
    </EntryPage>
  );
}

type OutageProps = { readonly title: string; readonly status: string; readonly text: string };

export function ServiceOutageScreen({ title, status, text }: OutageProps) {
  return (
    <EntryScreen title={title} text={text}>
      <p role="status" className="flex items-center justify-center gap-2 text-sm text-fg-secondary">
        <Spinner size="sm" />
        {status}
      </p>
    </EntryScreen>
  );
}
