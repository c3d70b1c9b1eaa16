/*
 * Renders one provider field as a select, a text area or an input, depending on the field's
 * description. The value comes from the parent and each change goes back to it as plain text, so
 * nothing is kept here.
 */
import { useId } from "react";
import type {
  ModelProvider,
  ProviderField,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { Input } from "~/pages/ui/input.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";

interface ProviderKeyFieldProps {
  readonly provider: Pick<ModelProvider, "id" | "name">;
  readonly field: ProviderField;
  readonly value: string;
  readonly disabled: boolean;
  readonly onChange: (text: string) => void;
}

/** One of the things that a provider wants to know. */
export function ProviderKeyField({ provider, field, value, disabled, onChange }: ProviderKeyFieldProps) {
  const { name, secret, multiline, options, placeholder, help } = field;
  // The provider's id is part of it, so "api_key" fields of two open rows don't share an id.
  const id = `${provider.id}-${name}`;
  const helpId = useId();
  const label = `${provider.name} ${field.label}`;
  // Options win over `multiline` and `secret`. The visible label is hidden from screen readers
  // because the select carries the same text itself.
  if (options.length)
    return (
      <div className="grid gap-2">
        <span aria-hidden className="text-row-title">
          {label}
        </span>
        <Select
          id={id}
          aria-label={label}
          items={options.map((option) => ({ value: option, label: option }))}
          value={value}
          disabled={disabled}
          onValueChange={onChange}
        />
        {help && <p className="text-meta">{help}</p>}
      </div>
    );
  const shared = {
    id,
    value,
    disabled,
    placeholder,
    required: true,
    autoComplete: "off",
    autoCapitalize: "off",
    spellCheck: false,
    "aria-describedby": help ? helpId : undefined,
  };
  // The length limits of a secret are the browser's own form checks: after typing fewer than 20
  // characters, submitting shows its message and the form's `onSubmit` isn't called.
  return (
    <div className="grid gap-2">
      <label htmlFor={id} className="text-row-title">
        {label}
      </label>
      {multiline ? (
        <Textarea code {...shared} onChange={({ target }) => onChange(target.value)} />
      ) : (
        <Input
          {...shared}
          {...(secret && { type: "password", minLength: 20, maxLength: 4096 })}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
      {help && (
        <p id={helpId} className="text-meta">
          {help}
        </p>
      )}
    </div>
  );
}
