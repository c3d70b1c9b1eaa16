/*
 * Shows a workspace's skills as sections of cards, one for a place and a last one for the built-in
 * skills. The places have to be known first, since they decide which listings are requested; from
 * then on places and listings are matched by index. Sections appear from the top as listings
 * arrive, with a skeleton below them until the rest is in. Listings are also compared with each
 * other, to mark skills that share a name with a built-in one and to write the notices. Opening a
 * card changes the URL, while trying a skill drafts a chat message.
 */
import { useQueries, useQuery } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import { type ReactNode, useState } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { skillMentionText } from "~/pages/base/mentions.ts";
import { projectBranchQuery } from "~/pages/repositories/branches.ts";
import { Badge } from "~/pages/ui/badge.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { GrowOnResize } from "~/pages/ui/grow.tsx";
import { ChatIcon, SkillIcon } from "~/pages/ui/icons.tsx";
import { ListItemCard } from "~/pages/ui/list-item-card.tsx";
import { MenuItem } from "~/pages/ui/menu.tsx";
import { SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { Skeleton } from "~/pages/ui/skeleton.tsx";
import { useDraftInChat } from "./draft-in-chat.ts";
import { knownByNameText, type SkillListing, skillsKnownByNameOnly } from "./known-by-name.ts";
import { SkillAuthorTag } from "./skill-author-tag.tsx";
import { ListItemCardSkeleton, ListItemGrid, MoreForMenu, SkillPicturePlaceholder } from "./skill-cards.tsx";
import { type SkillPlace, useSkillPlaces } from "./skill-places.ts";
import {
  builtinSkillsQuery,
  excludedBuiltInSkills,
  invalidSkills,
  skillLibraryQuery,
} from "./skill-queries.ts";
import { firstSentence } from "./skill-texts.ts";

interface SkillsLibraryProps {
  readonly workspace: Workspace;
}

/** Every skill that the workspace's chats can use, by where it lives. */
export function SkillsLibrary({ workspace }: SkillsLibraryProps) {
  const { places, pending, spacesFailed, retrySpaces, ownFailure } = useSkillPlaces(workspace);
  const builtIn = useQuery(builtinSkillsQuery(workspace.id));
  // The results come back in the order of the places, so listings[index] belongs to places[index].
  // Filtering or sorting one without the other would put skills under the wrong heading.
  const listings = useQueries({
    queries: places.map(({ repositoryId }) => skillLibraryQuery(workspace.id, repositoryId)),
  });
  // The index of the first listing still on its first load, or -1 when there is none. A listing
  // that failed no longer counts as loading, so one broken repository doesn't hold back the page.
  const firstLoading = listings.findIndex(({ isLoading }) => isLoading);
  const isLoaded = !pending && firstLoading < 0 && !builtIn.isLoading;
  // Notices that come while the person reads push the list down gently.
  const [wasLoaded] = useState(isLoaded);
  // Sections show up to the first gap, so that a late listing never pushes in above one already on
  // screen. With listings done, loading, done, firstLoading is 1 and one section shows; the third
  // waits although its data is there. At -1 the slice has no end and takes them all.
  const shown = pending ? [] : places.slice(0, firstLoading < 0 ? undefined : firstLoading);
  const data = listings.map((listing) => listing.data);
  // Waits for the last listing, because a comparison of half the listings could give notices that
  // change a moment later. A failed listing takes part as undefined.
  const notices = isLoaded ? knownByNameTexts(places, data) : [];
  return (
    <>
      {spacesFailed && (
        <ErrorNotice variant="banner" retry={retrySpaces} className="mb-4">
          Couldn’t load your Spaces.
        </ErrorNotice>
      )}
      {ownFailure && <ErrorNotice variant="banner" {...ownFailure} className="mb-4" />}
      {notices.length > 0 && (
        <GrowOnResize appear={!wasLoaded}>
          {notices.map((text) => (
            <p key={text} className="mb-2 rounded-xl bg-fill px-4 py-3 text-sm wrap-anywhere">
              {text}
            </p>
          ))}
        </GrowOnResize>
      )}
      {shown.map((place, index) => (
        <PlaceSection
          key={place.key}
          workspace={workspace}
          place={place}
          listing={listings[index]!}
          builtIn={builtIn.data}
        />
      ))}
      {isLoaded ? (
        <BuiltInSection workspace={workspace} listing={builtIn} places={places} listings={data} />
      ) : (
        <Skeleton label="Loading skills" className="mt-8">
          <ListItemGrid>
            {Array.from({ length: 6 }, (_, index) => (
              <ListItemCardSkeleton key={index} />
            ))}
          </ListItemGrid>
        </Skeleton>
      )}
    </>
  );
}

/** A Space's chats read the Space first, then what the person's own chats read. */
function knownByNameTexts(
  places: readonly SkillPlace[],
  listings: readonly (SkillListing | undefined)[],
): readonly string[] {
  // Joins place and listing before the filter below, which would otherwise shift the indexes.
  const listed = places.map(({ kind, title }, index) => ({ kind, title, listing: listings[index] }));
  // Either is undefined when there is no place of that kind or its listing has no data.
  const [own, shared] = (["own", "shared"] as const).map(
    (wanted) => listed.find(({ kind }) => kind === wanted)?.listing,
  );
  // The shared place gets no notice of its own; its skills count within those of the other chats.
  // For a Space the order is its own listing, then the person's, then the shared one. Scopes
  // without such names drop out, so an empty result means no notice box.
  return listed
    .filter(({ kind }) => kind !== "shared")
    .map(({ kind, title, listing }) =>
      kind === "own"
        ? { scope: "Your chats", names: skillsKnownByNameOnly([own, shared]) }
        : { scope: `Chats in ${title}`, names: skillsKnownByNameOnly([listing, own, shared]) },
    )
    .filter(({ names }) => names.length > 0)
    .map(({ scope, names }) => knownByNameText(scope, names));
}

/**
 * The part of a query's result that a section needs. After a failed refetch, data from before and
 * isError are there together, so the sections check both before they report a failure.
 */
interface ListingQuery {
  readonly data: SkillListing | undefined;
  readonly isError: boolean;
  readonly isFetching: boolean;
  readonly refetch: () => unknown;
}

interface PlaceSectionProps extends SkillsLibraryProps {
  readonly place: SkillPlace;
  readonly listing: ListingQuery;
  readonly builtIn: SkillListing | undefined;
}

/**
 * One place's section: cards for the skills that can be read, then cards for those that can't. The
 * latter have no "Try it", but can still be opened to see what is wrong.
 */
function PlaceSection({ workspace, place, listing, builtIn }: PlaceSectionProps) {
  const { id: workspaceId } = workspace;
  const { kind, title, who, repositoryId } = place;
  const { data: branch } = useQuery(projectBranchQuery({ workspaceId, repoId: repositoryId }));
  // Stays undefined until the branch has loaded. The cards don't wait for it; the author tag alone
  // receives it.
  const source = branch && { repository: { workspaceId, repoId: repositoryId }, branchId: branch.branchId };
  const { open, tryIt } = useSkillActions(workspaceId);
  const readable = listing.data?.skills ?? [];
  const unreadable = invalidSkills(listing.data);
  // Older data wins over an error: the banner shows when there is nothing else to show.
  const hasFailed = listing.isError && !listing.data;
  // A place without skills has no section, nor has one whose listing isn't there yet. A failed one
  // keeps its section, since the retry button sits in it.
  if (!hasFailed && !readable.length && !unreadable.length) return null;
  return (
    <SettingsSection
      flat
      title={kind === "own" ? "Your skills" : title}
      badge={<Chip variant="tag">{who}</Chip>}
    >
      {hasFailed && <ListingError {...listing} />}
      <ListItemGrid>
        {readable.map(({ name, description }) => (
          <SkillCard
            key={name}
            name={name}
            tag={<SkillAuthorTag workspace={workspace} source={source} place={place} name={name} />}
            line={`${holds(builtIn, name) ? "Replaces Zumo’s. " : ""}${firstSentence(description)}`}
            label={`${name}. View details`}
            onOpen={() => open(name, place.key)}
            onTry={() => tryIt(name, place)}
          />
        ))}
        {unreadable.map(({ name, reason }) => (
          <SkillCard
            key={name}
            name={name}
            tag={<Badge tone="warning">Can’t be read</Badge>}
            line={reason}
            label={`${name}. Can’t be read. ${reason} View details`}
            onOpen={() => open(name, place.key)}
          />
        ))}
      </ListItemGrid>
    </SettingsSection>
  );
}

interface BuiltInSectionProps extends SkillsLibraryProps {
  readonly listing: ListingQuery;
  readonly places: readonly SkillPlace[];
  readonly listings: readonly (SkillListing | undefined)[];
}

/**
 * Unlike the section of a place, this one keeps its heading even with no cards. Skills that only
 * other skills call for are left out here, though the query's data still holds them.
 */
function BuiltInSection({ workspace, listing, places, listings }: BuiltInSectionProps) {
  const { open, tryIt } = useSkillActions(workspace.id);
  // The first place that holds the name wins, so when both the first and the third do, the card
  // names the first. This needs places and listings in the same order.
  const replacement = (name: string) => places.find((_, index) => holds(listings[index], name));
  return (
    <SettingsSection flat title="Included with Zumo" badge={<Chip variant="tag">Everyone</Chip>}>
      {listing.isError && !listing.data && <ListingError {...listing} />}
      <ListItemGrid>
        {listing.data?.skills
          .filter(({ name }) => !excludedBuiltInSkills.includes(name))
          .map(({ name, description }) => (
            <SkillCard
              key={name}
              name={name}
              tag={<Chip variant="tag">By Zumo</Chip>}
              line={replacementText(replacement(name)) ?? firstSentence(description)}
              label={`${name}, By Zumo. View details`}
              onOpen={() => open(name, "zumo")}
              onTry={() => tryIt(name)}
            />
          ))}
      </ListItemGrid>
    </SettingsSection>
  );
}

interface SkillCardProps {
  readonly name: string;
  readonly tag: ReactNode;
  readonly line: string;
  readonly label: string;
  readonly onOpen: () => void;
  /** Absent for a skill that no chat can use. */
  readonly onTry?: () => void;
}

/**
 * Takes onTry out of the props and passes the rest on to the card, so opening a card and "View
 * details" in its menu run the same onOpen. Without onTry the menu has one item.
 */
function SkillCard({ onTry, ...card }: SkillCardProps) {
  return (
    <ListItemCard
      {...card}
      picture={<SkillPicturePlaceholder />}
      menu={
        <MoreForMenu name={card.name}>
          {onTry && (
            <MenuItem onClick={onTry}>
              <ChatIcon />
              Try it
            </MenuItem>
          )}
          <MenuItem onClick={card.onOpen}>
            <SkillIcon />
            View details
          </MenuItem>
        </MoreForMenu>
      }
    />
  );
}

function ListingError({ refetch, isFetching }: ListingQuery) {
  return (
    <ErrorNotice variant="banner" retry={refetch} retrying={isFetching}>
      Couldn’t load these skills.
    </ErrorNotice>
  );
}

/**
 * The two things a card can do, shared by both kinds of section.
 */
function useSkillActions(workspaceId: string) {
  const navigate = useNavigate();
  const draftInChat = useDraftInChat(workspaceId);
  return {
    // Puts the skill and its place in the URL, from which the page opens the details. The place
    // tells apart skills of the same name; "zumo" stands for the built-in ones. The scroll
    // position stays, so that the list is where it was once the details close.
    open: (skill: string, place: string) =>
      void navigate({
        to: "/settings/workspaces/$workspaceId/skills",
        params: { workspaceId },
        search: { skill, place },
        resetScroll: false,
      }),
    // A built-in skill comes without a place, as it belongs to none.
    tryIt: (name: string, place?: SkillPlace) => draftInChat(skillMentionText(name), place),
  };
}

/**
 * Skills that can't be read count too, so a broken "takes" in a place still marks the built-in
 * "takes" as replaced. A listing without data holds nothing.
 */
function holds(listing: SkillListing | undefined, name: string): boolean {
  return (
    listing !== undefined &&
    [...listing.skills, ...invalidSkills(listing)].some((skill) => skill.name === name)
  );
}

/**
 * Gives undefined for a skill that nothing replaces, upon which the card falls back to the
 * description's first sentence. The default branch makes the type check fail when a kind of place
 * is added without a text here.
 */
function replacementText(place: SkillPlace | undefined): string | undefined {
  if (!place) return undefined;
  switch (place.kind) {
    case "own":
      return "Replaced by yours";
    case "space":
      return `Replaced in ${place.title}`;
    case "shared":
      return "Replaced by Shared";
    default:
      return place.kind satisfies never;
  }
}
