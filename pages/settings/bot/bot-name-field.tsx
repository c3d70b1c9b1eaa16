import { useState } from "react";
import { Spinner } from "~/pages/ui/button.tsx";
import { Input } from "~/pages/ui/input.tsx";

interface BotNameFieldProps {
  readonly name: string;
  readonly pending: boolean;
  readonly onSave: (change: { readonly agentName: string }) => void;
}

const longestName = 40;

/** The bot's name, saved when the field is left. */
export function BotNameField({ name, pending, onSave }: BotNameFieldProps) {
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
