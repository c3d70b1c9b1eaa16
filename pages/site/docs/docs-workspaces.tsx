/*
 * Supplies the docs page about organizations and Spaces as fixed text, with no state or requests
 * of its own. The exported object pairs the page's title and description with the component that
 * draws it, and that component puts its paragraphs into DocsSection blocks inside one DocsArticle.
 */
import { TextLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";
import { DocsArticle, DocsSection } from "./article.tsx";

/**
 * DocsWorkspaces can be named here, above its definition, because function declarations are
 * hoisted; a const arrow function would still be uninitialized when this object is built.
 */
export const docsWorkspacesPage: SitePage = {
  title: "Your organization | Zumo Docs",
  description: "How organizations and Spaces work in Zumo.",
  component: DocsWorkspaces,
};

/**
 * Names in curly quotes, such as “Switch organization…”, are typed in by hand, so a label renamed
 * in the app has to be renamed here too.
 */
function DocsWorkspaces() {
  // The lead repeats the description above word for word, and nothing links the two strings, so
  // change them together. Where a link starts a new line after text, an explicit space string
  // keeps the gap that JSX would drop with the line break.
  return (
    <DocsArticle title="Your organization" lead="How organizations and Spaces work in Zumo.">
      <DocsSection title="Organizations and Spaces">
        <p>
          An organization is the account of a group of people who work together. It has members, a plan and
          Spaces. Every member has a role:
        </p>
        <ul>
          <li>Admins invite people, change roles and remove members.</li>
          <li>Members work in the organization.</li>
        </ul>
        <p>
          A Space has people, files and chats of its own. You see only the Spaces you belong to, and that is
          so for admins, too. Anyone in a Space can add other members of the organization to it.
        </p>
      </DocsSection>
      <DocsSection title="Create or join an organization">
        <p>
          If you are new and no invitation is waiting for you, Zumo helps you set up an organization. You are
          its first admin.
        </p>
        <p>
          To join one that exists, you need an invitation from one of its admins. If an invitation is waiting,
          you see it before setup starts, and can{" "}
          <TextLink to="/docs/invitations">accept the invitation</TextLink> there.
        </p>
      </DocsSection>
      <DocsSection title="Switch organizations">
        <p>You can belong to several organizations.</p>
        <ul>
          <li>
            In the <TextLink to="/download">Mac app</TextLink>, open the Account menu and select “Switch
            organization…”. Then pick one under “Choose an organization”.
          </li>
          <li>
            On iPhone, open Settings, then Organization, and pick one under Organizations. A checkmark shows
            the one you are in.
          </li>
        </ul>
        <p>Zumo opens again in the one you pick. Invitations that wait for you are on the same screen.</p>
      </DocsSection>
      <DocsSection title="Manage your organization">
        <p>You find these in Settings:</p>
        <ul>
          <li>Organization: its name and icon, which only admins can change.</li>
          <li>Members: who belongs to it. Admins invite people and manage roles here.</li>
          <li>Account: your name and photo, as the people in this organization see them.</li>
        </ul>
      </DocsSection>
      <DocsSection title="If you have no organization">
        <p>
          You may have left your only organization, or have been removed from it. If an invitation is waiting
          for you, you see it first.
        </p>
        <p>
          Otherwise you see “No organization yet”. Select “Create organization” there, or “Start my own” if
          you never finished setup. Organizations can’t be created on the website.
        </p>
      </DocsSection>
    </DocsArticle>
  );
}
