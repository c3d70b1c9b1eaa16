import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { type Workspace, WorkspaceRole } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { workspaceClient } from "~/pages/api/clients.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { lookMedia } from "~/pages/base/look-media.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { Dialog, DialogDescription, DialogTitle } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { Input } from "~/pages/ui/input.tsx";

interface BotCardProps {
  readonly workspace: Workspace;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
}

/** Who the workspace's bot is. */
export function BotCard({ workspace, open, onOpenChange }: BotCardProps) {
  const queries = useQueryClient();
  const { id, agentName, agentAvatar, agentColor, role } = workspace;
  const { clip, image } = lookMedia(agentAvatar, agentColor);
  const isStill = useMediaQuery("(prefers-reduced-motion: reduce)");
  const name = agentName || "Zumo";
  const save = useMutation({
    mutationFn: (change: { readonly agentName: string }) =>
      workspaceClient.updateWorkspaceAgent({ workspaceId: id, agentAvatar, agentColor, ...change }),
    onSuccess: () => queries.invalidateQueries({ queryKey: workspacesQuery.queryKey }),
  });
  return (
    <Dialog
      size="sm"
      open={open}
      onOpenChange={(next) => {
        if (!next) save.reset();
        onOpenChange(next);
      }}
    >
      <div className="grid justify-items-center gap-4 py-2 text-center">
        <video
          key={clip}
          src={isStill ? undefined : clip}
          poster={image}
          autoPlay
          loop
          muted
          playsInline
          className="size-28 rounded-3xl object-cover"
        />
        <DialogTitle display className={role === WorkspaceRole.ADMIN ? "sr-only" : ""}>
          {name}
        </DialogTitle>
        {role === WorkspaceRole.ADMIN && (
          <BotNameField key={name} name={name} pending={save.isPending} onSave={save.mutate} />
        )}
        <DialogDescription className="sr-only">Your organization’s bot</DialogDescription>
        {save.error && <ErrorNotice variant="banner" error={save.error} className="w-full text-start" />}
      </div>
    </Dialog>
  );
}

interface BotNameFieldProps {
  readonly name: string;
  readonly pending: boolean;
  readonly onSave: (change: { readonly agentName: string }) => void;
}

const longestName = 40;

function BotNameField({ name, pending, onSave }: BotNameFieldProps) {
  const [value, setValue] = useState(name);
  const leave = () => {
    const next = value.trim();
    setValue(next || name);
    if (next && next !== name && !pending) onSave({ agentName: next });
  };
  return (
    <span className="relative w-full">
      <Input
        aria-label="Name"
        size="lg"
        maxLength={longestName}
        value={value}
        onChange={(event) => setValue(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "Enter") event.currentTarget.blur();
        }}
        onBlur={leave}
        className="px-10 text-center font-semibold"
      />
      {pending && <Spinner className="absolute end-3 top-3.5" />}
    </span>
  );
}
