import { useState } from "react";
import { Spinner } from "~/pages/ui/button.tsx";
import { Input } from "~/pages/ui/input.tsx";

interface BotNameFieldProps {
  readonly name: string;
  readonly pending: boolean;
  readonly onSave: (change: { readonly agentName: string }) => void;
}

const longestName = 40;

/** The bot's name, saved when the field is left. What is typed while an earlier name is saved follows it. */
export function BotNameField({ name, pending, onSave }: BotNameFieldProps) {
  const [typed, setTyped] = useState<string>();
  if (typed === name) setTyped(undefined);
  const leave = () => {
    const next = typed?.trim();
    setTyped(next || undefined);
    if (next && next !== name) onSave({ agentName: next });
  };
  return (
    <span className="relative w-full">
      <Input
        aria-label="Name"
        size="lg"
        maxLength={longestName}
        value={typed ?? name}
        onChange={(event) => setTyped(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "Enter" && !event.nativeEvent.isComposing) event.currentTarget.blur();
        }}
        onBlur={leave}
        className="px-10 text-center font-semibold"
      />
      {pending && <Spinner className="absolute end-3 top-3.5" />}
    </span>
  );
}
