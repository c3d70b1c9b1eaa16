/*
 * Decides which script answers a message. meantBy turns a bare yes into what was offered before,
 * and scriptFor then picks the script: by notes first, then by a motion request, by the job of a
 * task, and at last by the words of the message. The words are looked up in scripts from top to
 * bottom, and the first match wins, so narrow patterns have to stand above the wide ones that
 * would also match. Offers made by other scripts come back through the same table as ordinary
 * text, so their wording and these patterns depend on each other.
 */
import type { Offer, Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { ideaWords, makeIdea } from "./ideas.ts";
import { presentCollection, presentDirections, presentLaunch, presentSupplies } from "./kit-pages.ts";
import { learnBrand } from "./library.ts";
import { makeTeaser, motionRequestIn, reviseMotion } from "./motion.ts";
import { goThroughNotes, writeUpNotes } from "./noting.ts";
import { listWork, tellPrices } from "./overview.ts";
import { askInPage, haveToneAsked, makePriceList, presentBrief } from "./pages.ts";
import { draftFirstLines, writeSchedule, writeScript, writeShotList } from "./papers.ts";
import { askForPermission } from "./permissions.ts";
import {
  jobs,
  leadTeam,
  makeFilm,
  makeJingle,
  makePosters,
  makeStoryboard,
  namePoster,
  takeFreshLook,
  throwVase,
  writeSkill,
} from "./projects.ts";
import {
  askAfterRefusal,
  askForSeveral,
  askPlainly,
  askWithPictures,
  askWithPrices,
  askWithSketches,
  askWithSounds,
} from "./questions.ts";
import { changeLight, lightWords, makeSequence } from "./sequence.ts";
import { doEverything, doResearch, remember } from "./steps.ts";
import {
  answer,
  askWhat,
  beginAgain,
  fail,
  greet,
  introduce,
  leaveIt,
  loseConnection,
  losePiece,
  offerIdeas,
  offerPlan,
  runOutOfCredits,
  thank,
  writePage,
} from "./talk.ts";
import { tidyFile } from "./tidying.ts";

/**
 * Stands for agreement only at the start of a message, and only as whole words, so "yesterday" is
 * no yes. "Begin" counts unless "again" follows, because "begin again" has a script of its own. As
 * the pattern has no g flag, test keeps no position between calls, and meantBy and the table can
 * share it.
 */
const yes =
  /^\s*(yes|yeah|yep|sure|ok(ay)?|please do|go ahead|do (it|that)|begin(?! again)|gladly|of course|absolutely|sounds good)\b/i;
/**
 * Shared by the table, where it leads to thank, and by meantBy, which must not take a thank-you
 * after a yes for a new wish.
 */
const thanks = /\bthank(s| you)\b/i;
/**
 * Used in two places: scriptFor tests it when notes came along, and the table holds it for a
 * message without notes. Both lead to writeUpNotes.
 */
const writeUp = /\bwrite up\b/i;

/**
 * The shape that every script shares, so that scriptFor can return any of them and its caller can
 * treat them alike. A script that needs only the work, such as askPlainly, fits as well, since
 * TypeScript accepts functions with fewer parameters. Those that read the message, such as
 * remember, take it from the second one.
 */
type Script = (work: Work, reading: Reading) => Promise<void>;

/** A "yes" stands for what was offered, unless it goes on with a wish of its own. */
export function meantBy(reading: Reading, offered: Offer | undefined): Reading {
  // Notes or a value sent along make the message more than a yes, even if its text begins with
  // one. It is then passed on as it came, so that scriptFor can act on what was sent.
  const isYes = yes.test(reading.text) && reading.notes.length === 0 && reading.value === undefined;
  // Without an earlier offer a yes stays as it is, and the table answers it with askWhat.
  if (!offered || !isYes) return reading;
  // Removes only the agreement at the start: "Yes, but make a jingle" leaves ", but make a
  // jingle", and what is left shows whether the person wants something else.
  const rest = reading.text.replace(yes, "");
  // A wish is whatever some line of the table would answer. In the example above "jingle" matches,
  // so the offer is passed over. "Yes, thanks" would match too, through the line for thanks, and
  // is therefore ruled out first. The table is declared further down, which works because it is
  // read only when the function is called. A new pattern in the table also widens what counts as a
  // wish here.
  const hasOwnWish = !thanks.test(rest) && scripts.some(({ words }) => words.test(rest));
  // The offer is spread last, so its fields replace those of the message: after an offer of "Write
  // the script", a plain "Sure" is read as that text and reaches writeScript. Fields that the
  // offer does not have stay as they were in the message. With a wish of its own, the whole
  // message is kept, the yes included; the table still finds the wish, because its line for yes
  // stands near the end.
  return hasOwnWish ? reading : { ...reading, ...offered };
}

/** What the agent does for a message. */
export function scriptFor({ text, job, notes, value }: Reading): Script {
  // Notes come before everything else, whatever the text says. The text only chooses between
  // turning them into a list and going through them one way or the other.
  if (notes.length > 0) return writeUp.test(text) ? writeUpNotes : goThroughNotes;
  // A motion request travels in the value and not in the words, so it is looked for before the
  // text is matched. Otherwise a word in the message could lead to another script.
  if (motionRequestIn(value)) return reviseMotion;
  // A known job goes before the words, so a task is not led astray by what its brief happens to
  // mention. Without one, the first matching line of the table counts: "ask me again with a
  // sketch" ends at the line for "again", and "ask me" alone falls through to the plain question.
  // Greetings, thanks, yes and no stand at the end, so "Hello, make a vase" reaches throwVase and
  // not greet. If no line matches, answer is the fallback.
  return jobs[job] ?? scripts.find(({ words }) => words.test(text))?.script ?? answer;
}

/** The first line whose words stand in the message is taken. */
export const scripts: readonly { readonly words: RegExp; readonly does: string; readonly script: Script }[] =
  [
    {
      words: /\bask me\b.*\bagain/i,
      does: "Writes a question that is refused, then writes it again.",
      script: askAfterRefusal,
    },
    { words: /\bask me\b.*\bsound/i, does: "Asks with a sound for each option.", script: askWithSounds },
    { words: /\bask me\b.*\bsketch/i, does: "Asks with a sketch for each option.", script: askWithSketches },
    { words: /\bask me\b.*\bprice/i, does: "Asks with options that cost credits.", script: askWithPrices },
    {
      words: /\bask me\b.*\bpicture/i,
      does: "Asks with a picture for each option.",
      script: askWithPictures,
    },
    { words: /\bask me\b.*\bseveral/i, does: "Asks for several picks at once.", script: askForSeveral },
    {
      words: /\btask\b.*\bask me\b.*\bpage\b/i,
      does: "Has a task ask in a page of its own.",
      script: haveToneAsked,
    },
    { words: /\bask me\b.*\bpage\b/i, does: "Asks in a page of its own.", script: askInPage },
    { words: /\bask me\b/i, does: "Asks one plain question.", script: askPlainly },
    {
      words: /\b(motion|teaser)\b/i,
      does: "Makes a motion piece, and goes on with it by the notes and exports asked for there.",
      script: makeTeaser,
    },
    {
      words: ideaWords,
      does: "Makes what the sample request in the message asks for, in a task.",
      script: makeIdea,
    },
    {
      words: /\bbrand\b/i,
      does: "Says what it will keep to of the Library’s brand kit.",
      script: learnBrand,
    },
    {
      words:
        /\b(made|done|finished)\b.*\b(so far|yet|already)\b|\bwhere are we\b|\bwhat (did|have) you (made?|done?)\b/i,
      does: "Lists what it has made here.",
      script: listWork,
    },
    {
      words: /\b(costs?|budget|expensive|how much)\b/i,
      does: "Tells its prices, and what is left.",
      script: tellPrices,
    },
    {
      words: /\blaunch\b/i,
      does: "Presents a page on which a launch is planned, with prices.",
      script: presentLaunch,
    },
    {
      words: /\b(directions?|compares?|side by side)\b/i,
      does: "Presents a page that compares three pictures and takes notes on them.",
      script: presentDirections,
    },
    {
      words: /\bcollection\b/i,
      does: "Presents a page of pots to be turned around, as 3D models.",
      script: presentCollection,
    },
    {
      words: /\bpermission\b/i,
      does: "Asks for consent: to a command, or to what else the message names, such as one with “hidden” signs; to everything for “every permission”.",
      script: askForPermission,
    },
    {
      words: /\btidy\b/i,
      does: "Edits the Markdown file that the message names; save it meanwhile, and both versions are kept.",
      script: tidyFile,
    },
    {
      // An opening that something is made for is no film.
      words: /\b(?:cut|edit|film|make) (?:an|our|the) opening\b|\bsequence\b/i,
      does: "Makes something of every kind in a task: stills, an edit, a sound, a 3D model, a rough and a final cut.",
      script: makeSequence,
    },
    {
      words: lightWords,
      does: "Changes the light of a picture that it made here, and saves it over itself.",
      script: changeLight,
    },
    {
      words: /\bname on\b.*\bposters?\b/i,
      does: "Writes on a poster that it made, and saves it over itself.",
      script: namePoster,
    },
    {
      words: /\b(poster|picture|image)s?\b/i,
      does: "Starts a task that makes three pictures, once their price is allowed.",
      script: makePosters,
    },
    {
      words: /\bsupplies\b/i,
      does: "Makes an app: a list of supplies with prices, to be ticked off.",
      script: presentSupplies,
    },
    { words: /\bstoryboards?\b/i, does: "Draws a storyboard in a task.", script: makeStoryboard },
    {
      words: /\b(script|voice-?over|narration)\b/i,
      does: "Writes the script of the film, which leads to a storyboard.",
      script: writeScript,
    },
    {
      words: /\b(schedule|deadline|timeline|when\b.*\b(shoot|ready|done|finished))\b/i,
      does: "Writes a schedule, counted from today.",
      script: writeSchedule,
    },
    { words: /\bshot list\b/i, does: "Writes a list of shots to print.", script: writeShotList },
    { words: /\bfirst lines\b/i, does: "Writes three lines to begin with.", script: draftFirstLines },
    { words: writeUp, does: "Turns the notes on the files sent along into a list.", script: writeUpNotes },
    { words: /\bprice list\b/i, does: "Makes a page in a task.", script: makePriceList },
    { words: /\bvase\b/i, does: "Makes two 3D models in a task.", script: throwVase },
    { words: /\b(make|write)\b.*\bskill\b/i, does: "Has a task write a skill.", script: writeSkill },
    {
      words: /\b(jingle|melody|song|music|soundtrack)\b/i,
      does: "Makes a short sound file in a task.",
      script: makeJingle,
    },
    {
      words: /\b(render|preview|video)\b|\b(make|cut|finish)\b.*\bfilm\b/i,
      does: "Starts a task that runs commands with live output; one of them fails first.",
      script: makeFilm,
    },
    {
      words: /\bteam\b/i,
      does: "Starts three tasks: one ends by itself, one asks the person, one is stopped.",
      script: leadTeam,
    },
    { words: /\bfresh look\b/i, does: "Has the work checked by a task of its own.", script: takeFreshLook },
    {
      words: /\bevery step\b/i,
      does: "Takes a step of every kind; one of them fails.",
      script: doEverything,
    },
    { words: /\bresearch\b/i, does: "Works for long, with many steps that fold.", script: doResearch },
    {
      words: /\b(code|web ?page|markdown)\b/i,
      does: "Writes Markdown with a table and code.",
      script: writePage,
    },
    {
      words: /\bbrief\b|\b(wants?|needs?|plan|new)\b.*\b(film|commercial|campaign)\b/i,
      does: "Presents a page with a form, and reads what was entered in it.",
      script: presentBrief,
    },
    { words: /\b(remember|forget)\b/i, does: "Keeps a memory, or drops it.", script: remember },
    { words: /\b(ideas?|suggest)\b/i, does: "Offers replies to pick from.", script: offerIdeas },
    { words: /\b(bigger plan|upgrade)\b/i, does: "Offers a bigger plan.", script: offerPlan },
    { words: /\blose a piece\b/i, does: "Leaves a piece out of the live answer.", script: losePiece },
    {
      words: /\bbegin again\b/i,
      does: "Breaks off half-way and writes the answer anew.",
      script: beginAgain,
    },
    {
      words: /\blose the connection\b/i,
      does: "Breaks the connection in the middle of the answer.",
      script: loseConnection,
    },
    { words: /\bout of credits\b/i, does: "Stops because credits have run out.", script: runOutOfCredits },
    { words: /\bfail with \w+/i, does: "Stops with the failure code that the message names.", script: fail },
    { words: /\bwhat can you\b|\bhelp\b/i, does: "Says what it can make.", script: introduce },
    { words: /^\s*(hi|hello|hey|good (morning|afternoon|evening))\b/i, does: "Greets.", script: greet },
    { words: thanks, does: "Is pleased.", script: thank },
    { words: yes, does: "Does what it has just offered, or asks what to begin with.", script: askWhat },
    { words: /^\s*(no|nope|not now|never mind)\b/i, does: "Leaves what it offered.", script: leaveIt },
  ];
