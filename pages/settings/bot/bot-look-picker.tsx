import { useQuery } from "@tanstack/react-query";
import { type FormEvent, useState } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { userClient } from "~/pages/api/clients/user.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { botLooks, paintedLook } from "~/pages/base/look-media.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { LookCarousel } from "~/pages/ui/looks/look-carousel.tsx";
import { lookChoices, wornLook } from "~/pages/ui/looks/look-choices.ts";
import { LookPalette } from "~/pages/ui/looks/look-palette.tsx";
import { useAgentChange } from "./use-agent-change.ts";

interface BotLookPickerProps {
  readonly workspace: Workspace;
  readonly onSaved: () => void;
}

/** Dresses the bot in a ready-made look, or paints it. */
export function BotLookPicker({ workspace, onSaved }: BotLookPickerProps) {
  const { mutate, isPending, error } = useAgentChange(workspace);
  const [look, setLook] = useState(workspace.agentAvatar || botLooks[0]!.id);
  const [color, setColor] = useState(workspace.agentColor);
  const [painted, setPainted] = useState<readonly string[]>([]);
  const { data } = useQuery({
    queryKey: queryKeys.looks(),
    queryFn: ({ signal }) => userClient.listLooks({}, { signal }),
  });

  const current = workspace.agentAvatar === paintedLook ? workspace.agentColor : "";
  const colors = current && !painted.includes(current) ? [current, ...painted] : painted;
  const choices = lookChoices(colors, data?.looks);
  const chosenColor = look === paintedLook ? color : "";
  const paint = (next: string) => {
    setLook(paintedLook);
    setColor(next);
    if (!colors.includes(next)) setPainted([...painted, next]);
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isPending) mutate({ agentAvatar: look, agentColor: chosenColor }, { onSuccess: onSaved });
  };
  return (
    <form
      className="flex w-full flex-1 flex-col items-center justify-center gap-[clamp(16px,4dvh,40px)]"
      onSubmit={submit}
    >
      {/* It is as high as there is room for, and the colours get what it leaves. */}
      <div className="max-h-[min(360px,70vw)] min-h-24 w-full max-w-120 grow-100 basis-24">
        <LookCarousel
          choices={choices}
          selected={wornLook(choices, look, color)}
          playing
          onChoose={(index) => {
            const next = choices[index]?.id ?? "";
            if (index < botLooks.length) setLook(next);
            else paint(next);
          }}
        />
      </div>
      <LookPalette looks={data?.looks} color={chosenColor} onPick={paint} />
      {error && <ErrorNotice variant="banner" error={error} className="w-full" />}
      <Button type="submit" pending={isPending} className="self-center">
        Save
      </Button>
    </form>
  );
}
