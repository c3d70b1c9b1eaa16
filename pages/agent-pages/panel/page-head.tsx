import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { InfoIcon, LatestIcon } from "~/pages/ui/icons.tsx";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { VersionPicker } from "~/pages/ui/versions.tsx";

interface PageHeadProps {
  readonly title: string;
  /** The oldest first. */
  readonly versions: readonly PresentedUi[];
  /** False while the agent makes the first version. */
  readonly hasFile: boolean;
  /** The revision that the person chose; empty for the newest. */
  readonly chosen: string;
  /** The one on show, as long as the person can work in it. */
  readonly live: string;
  /** They are at work in it, and a newer one waits for them. */
  readonly isHeld: boolean;
  readonly onChoose: (revisionId: string) => void;
  readonly hasInfo: boolean;
  readonly onInfo: (hasInfo: boolean) => void;
}

/** What a page is called, and the ways to its versions and its details. */
export function PageHead(props: PageHeadProps) {
  const { title, versions, hasFile, chosen, live, isHeld, onChoose, hasInfo, onInfo } = props;
  const newest = versions.length;
  const number = versions.findIndex(({ revisionId }) => revisionId === (chosen || live)) + 1 || newest;
  return (
    <PanelBar title={title}>
      <VersionPicker
        panel
        current={`${number}`}
        versions={versions.map((_, index) => ({ value: `${index + 1}` }))}
        onSelect={(value) =>
          value !== `${number}` &&
          onChoose(value === `${newest}` ? "" : (versions[Number(value) - 1]?.revisionId ?? ""))
        }
      />
      {number !== newest &&
        (chosen ? (
          <IconButton label="Back to latest" onClick={() => onChoose("")}>
            <LatestIcon />
          </IconButton>
        ) : (
          isHeld && (
            <Button variant="secondary" size="xs" className="ms-1" onClick={() => onChoose("")}>
              Show v{newest}
            </Button>
          )
        ))}
      <IconButton
        label={hasInfo ? "Hide info" : "Show info"}
        aria-pressed={hasInfo}
        disabled={!hasFile}
        onClick={() => onInfo(!hasInfo)}
      >
        <InfoIcon />
      </IconButton>
    </PanelBar>
  );
}
