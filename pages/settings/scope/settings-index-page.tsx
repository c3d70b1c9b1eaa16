/*
 * Renders the first page of the settings: a heading with the person's email, the section for
 * getting the app, and a row for each destination that the active organization offers. The rows
 * are a constant of their own with hints, but go through the same filter as the navigation, so
 * both hide a feature under the same condition.
 */
import { useQuery } from "@tanstack/react-query";
import { Link } from "@tanstack/react-router";
import { sessionQuery } from "~/pages/api/queries.ts";
import { GetZumoSection } from "~/pages/signin/get-zumo-section.tsx";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import type { NavigationItem } from "./settings-destinations.ts";
import { useFilteredItems } from "./settings-navigation.tsx";

/**
 * Carrying the optional feature is what lets the shared filter accept these rows. They need no
 * icon.
 */
interface Row extends Pick<NavigationItem, "title" | "to" | "feature"> {
  readonly hint: string;
}

const rows: readonly Row[] = [
  { title: "Account", hint: "Your name, picture and signed-in devices.", to: "/settings/account" },
  {
    title: "Members",
    hint: "Who is in your organization, and who you've invited.",
    to: "/settings/organization/people",
  },
  { title: "Billing", hint: "Your plan, credits and payments.", to: "/settings/organization/billing" },
  {
    title: "API keys",
    hint: "Keys and apps that call the Zumo API as you.",
    to: "/settings/organization/api-keys",
    feature: "publicApi",
  },
];

/** Where the web portal starts. */
export function SettingsIndexPage() {
  // Until the session has loaded, the heading simply has no email above it.
  const { data: session } = useQuery(sessionQuery);
  // "API keys" joins the other three rows only once the active organization is known and has the
  // feature.
  const shown = useFilteredItems(rows);
  return (
    <>
      <PageHeading
        eyebrow={session?.user?.email}
        title="Your Zumo account"
        description="Zumo runs on your Mac and iPhone. Manage your account, members and billing here."
      />
      <GetZumoSection />
      <SettingsSection title="Manage">
        {shown.map(({ title, hint, to }) => (
          <SettingsField key={to} title={title} hint={hint}>
            <Link
              to={to}
              aria-label={`Open ${title}`}
              className={buttonVariants({ variant: "ghost", size: "sm" })}
            >
              Open
            </Link>
          </SettingsField>
        ))}
      </SettingsSection>
    </>
  );
}
