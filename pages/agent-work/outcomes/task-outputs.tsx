/*
 * Sorts the outputs of a run into groups and draws each group in its own way: a media grid, sound
 * players, skill cards, page cards or file rows, and a last row of chips. Room copies and skill
 * files are taken out first, and whatever no later group claims ends up as a page or a file. Each
 * group keeps the order of `outputs`. The rest of the props form `place`, which the children use
 * to resolve and open their files.
 */
import { use } from "react";
import { PresentedPageCard } from "~/pages/agent-pages/panel/presented-page-card.tsx";
import { isModelPath, isPicturedPath, isSoundPath, mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { skillOfPath } from "~/pages/repositories/skill-paths.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { chipVariants } from "~/pages/ui/chip.tsx";
import { ModelIcon } from "~/pages/ui/icons.tsx";
import { opensInRoom, TaskOutputArLink } from "~/pages/viewers/model3d/ar-link.tsx";
import { FileOutput } from "./file-output.tsx";
import { MediaOutputGrid } from "./media-output-grid.tsx";
import { isRoomCopy, type TaskOutput } from "./output-kinds.ts";
import { SkillOutput } from "./skill-output.tsx";
import { SoundOutput } from "./sound-output.tsx";
import { type OutputPlace, useOutputFile } from "./use-output-file.ts";
import { usePresentedPages } from "./use-presented-pages.ts";

interface TaskOutputsProps extends OutputPlace {
  readonly outputs: readonly TaskOutput[];
  readonly onOpenFile?: ((path: string) => void) | undefined;
  /** The run that made them, when the task has gone on since. */
  readonly earlierTurnId?: string | undefined;
}

/** What a task or a priced run made: pictures to look at first, then sounds, then skills and files. */
export function TaskOutputs({ outputs, onOpenFile, earlierTurnId, ...place }: TaskOutputsProps) {
  const { workspaceId, taskId, stored, onOpenResult } = place;
  // Where the context has no folder opener, a skill's folder goes to `onOpenFile` instead.
  const { onOpenFolder } = use(MessageFilesContext);
  const { pages, isPage } = usePresentedPages(taskId);
  // Tested against the full list, as whether a path is a room copy depends on the other outputs.
  const shown = outputs.filter(({ path }) => !isRoomCopy(path, outputs));
  // A skill can consist of several files but gets one card. The key ignores case, so files of
  // `Poster` and `poster` share an entry, and the last one read supplies its value.
  const skills = new Map(
    shown.flatMap(({ path }) => {
      const skill = skillOfPath(normalizeWorkspacePath(path));
      return skill ? [[skill.name.toLowerCase(), skill] as const] : [];
    }),
  );
  // Uses the same test as the skills above, so that no file is in both groups or in neither.
  const files = shown.filter(({ path }) => !skillOfPath(normalizeWorkspacePath(path)));
  // Each model that turns takes a good part of the graphics card: one is enough.
  const [model, ...otherModels] = files.filter(({ path }) => isModelPath(path));
  // With models `a`, `b` and `c`, only `a` may enter the grid; `b` and `c` are left for the chips.
  const pictured = files.filter(
    (output) => isPicturedPath(output.path) && (!isModelPath(output.path) || output === model),
  );
  const sounds = files.filter(({ path }) => isSoundPath(path));
  // The chips can do nothing without `onOpenResult`. The list is then empty, and the other models
  // fall through to the file rows.
  const chips = onOpenResult ? otherModels : [];
  // Searches `outputs`, because `shown` no longer has any room copies. Only the first one gets a
  // chip.
  const roomCopy = outputs.find(({ path }) => isRoomCopy(path, outputs));
  // Media opens as a result, from the element that was pressed; anything else goes to
  // `onOpenFile`. A row may get no opener at all when the callback it needs is missing.
  const openerOf = (path: string) =>
    onOpenResult && mediaPathPattern.test(path)
      ? (_: string, element: HTMLElement) => onOpenResult(taskId, path, element)
      : onOpenFile;
  return (
    <div className="grid gap-2 empty:hidden">
      {pictured.length > 0 && <MediaOutputGrid place={place} outputs={pictured} />}
      {sounds.map((output) => (
        <SoundOutput key={output.path} place={place} output={output} />
      ))}
      {[...skills.values()].map(({ skill, name }) => (
        <SkillOutput
          key={skill}
          workspaceId={workspaceId}
          repositoryId={repositoryOf(skill, stored)}
          folder={skill}
          name={name}
          onOpen={onOpenFolder ?? onOpenFile}
        />
      ))}
      {files
        .filter((output) => ![...pictured, ...sounds, ...chips].includes(output))
        .map((output) =>
          isPage(output.path) ? (
            <PresentedPageCard
              key={output.path}
              workspaceId={workspaceId}
              sessionId={taskId}
              path={output.path}
              presented={pages}
              earlierTurnId={earlierTurnId}
            />
          ) : (
            <FileOutput key={output.path} place={place} output={output} onOpen={openerOf(output.path)} />
          ),
        )}
      {(chips.length > 0 || (roomCopy && opensInRoom())) && (
        <div className="flex flex-wrap gap-2">
          {chips.map(({ path, title }) => (
            <button
              key={path}
              type="button"
              data-output={path}
              className={chipVariants({ pressable: true })}
              onClick={({ currentTarget }) => onOpenResult?.(taskId, path, currentTarget)}
            >
              <ModelIcon />
              <span className="truncate">{title || shownNameOf(path)}</span>
            </button>
          ))}
          {roomCopy && <RoomCopyChip place={place} output={roomCopy} />}
        </div>
      )}
    </div>
  );
}

/**
 * A component of its own, because a hook can't be called only when there is a room copy.
 */
function RoomCopyChip({ place, output }: { readonly place: OutputPlace; readonly output: TaskOutput }) {
  // Passes a constant `false` where the sound and sequence outputs pass whether they have been in
  // view.
  const { shown } = useOutputFile(place, output, false);
  return (
    <TaskOutputArLink
      workspaceId={place.workspaceId}
      published={shown}
      className={chipVariants({ pressable: true })}
    />
  );
}

/** Where a run saved a skill; empty when the service doesn't tell. */
function repositoryOf(folder: string, stored: OutputPlace["stored"]): string {
  // The added slash keeps `skills/cut` from matching a file in `skills/cutter/`. The empty array
  // stands in when nothing is found, so that the destructuring doesn't throw.
  const [, file] = [...stored].find(([path]) => path.startsWith(`${folder}/`)) ?? [];
  // `SkillOutput` takes an empty id to mean the repository around it.
  return file?.repositoryId ?? "";
}
