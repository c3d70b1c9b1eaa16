/*
 * Lays out the gallery entries and the further samples in one column for each colour scheme. When
 * the module loads, it makes a single query client and fills it with sample data, so the cards
 * find their answers in the cache at their first draw. The page then wraps the columns in that
 * client, in a session client that refuses answers, and in a fixed repository.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { getRouteApi } from "@tanstack/react-router";
import { sessionClient } from "~/pages/api/clients/session.ts";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { type ColorScheme, ColorSchemeContext } from "~/pages/base/theme.ts";
import { newestOf } from "~/pages/repositories/revisions/published-as.ts";
import { type PublishedFile, publishedFileQuery } from "~/pages/repositories/revisions/published-file.ts";
import { RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { type SessionClient, SessionClientContext } from "~/pages/threads/session-client.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { sampleFileAddress } from "../simulator/sample-addresses.ts";
import { cardsWorkspaceId, chatCardGallery } from "./gallery.tsx";
import { chatCardSamples, fillSamples } from "./samples.tsx";
import "./pointed.css";

const route = getRouteApi("/dev/chat-cards");
/**
 * Used for the scope around the cards and for the keys of the cached pictures. If the two
 * differed, the cards would look for their pictures under another key.
 */
const repositoryId = "chat-cards";

/** Answers stay in the gallery. */
const deafClient: SessionClient = {
  ...sessionClient,
  // Just this call is replaced; the others are those of the real session client.
  answerQuestion: () => Promise.reject(new Error("Nobody listens in the gallery.")),
};

/**
 * The paths under which the cards ask for a picture, each with the sample file that stands in for
 * it.
 */
const pictures = {
  "renders/table.webp": "morning-table.webp",
  "renders/cups.webp": "two-cups.webp",
  "renders/glaze.webp": "cup-close.webp",
};

/** The chat's question cards, each held in one moment; in both colour schemes, or in the one that the address names. */
export function DevChatCardsPage() {
  const { scheme } = route.useSearch();
  // Without a scheme in the address both columns are drawn; with "dark" there is one, and the
  // two-column grid is left out.
  const schemes: readonly ColorScheme[] = scheme ? [scheme] : ["light", "dark"];
  return (
    <QueryClientProvider client={queries}>
      <SessionClientContext value={deafClient}>
        <RepositoryScope repository={{ state: "known", id: repositoryId }}>
          <main className={cn("grid min-h-svh", !scheme && "md:grid-cols-2")}>
            {schemes.map((one) => (
              <CardColumn key={one} scheme={one} />
            ))}
          </main>
        </RepositoryScope>
      </SessionClientContext>
    </QueryClientProvider>
  );
}

function CardColumn({ scheme }: { readonly scheme: ColorScheme }) {
  // The context gives the cards in this column their scheme, which goes into the ids of their
  // questions, while the class sets it for the styles. Both have to name the same one.
  return (
    <ColorSchemeContext value={scheme}>
      <div
        className={cn(
          "grid min-w-0 content-start justify-center gap-12 bg-canvas p-8 text-fg",
          scheme === "light" ? "scheme-light" : "scheme-dark",
        )}
      >
        {[...chatCardGallery, ...chatCardSamples].map(({ name, file, when, render }) => (
          <section key={name} className="grid w-full max-w-xl min-w-0 gap-4">
            <header className="grid gap-1">
              <h2 className="text-row-title">{name}</h2>
              <p className="text-sm text-fg-secondary">{when}</p>
              <p className="text-meta">{file}</p>
            </header>
            {render()}
          </section>
        ))}
      </div>
    </ColorSchemeContext>
  );
}

/**
 * Made once for the module, so a new draw of the page keeps the filled cache. DevChatCardsPage
 * reads it when it is drawn, after this line has run.
 */
const queries = new AppQueryClient();
fillSamples(queries);
// Each picture is stored under the key that publishedFileQuery builds for its newest revision.
// With an endless updatedAt the entry does not grow stale, so showing a card starts no fetch for
// it.
for (const [path, sample] of Object.entries(pictures)) {
  // The address is what differs between the samples; the other fields are empty or zero to fill
  // the type.
  const picture: PublishedFile = {
    url: sampleFileAddress(sample),
    contentId: "",
    sizeBytes: 0,
    admissionId: "",
    thumbhash: new Uint8Array(),
    width: 0,
    height: 0,
    revisionId: "",
    current: false,
  };
  // Known from the start and for good: no service has these files.
  queries.setQueryData(publishedFileQuery(cardsWorkspaceId, newestOf(repositoryId, path)).queryKey, picture, {
    updatedAt: Infinity,
  });
}
