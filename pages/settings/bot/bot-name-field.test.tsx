import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { BotNameField } from "./bot-name-field.tsx";

test("a name that is typed while an earlier one is saved isn't lost", async () => {
  const onSave = vi.fn();
  const { rerender } = render(<BotNameField name="Zumo" pending={false} onSave={onSave} />);
  const field = screen.getByLabelText<HTMLInputElement>("Name");
  await userEvent.clear(field);
  await userEvent.type(field, "Pip{Enter}");
  rerender(<BotNameField name="Zumo" pending onSave={onSave} />);
  await userEvent.type(field, "pa");
  rerender(<BotNameField name="Pip" pending={false} onSave={onSave} />);
  expect(field.value).toBe("Pippa");
  await userEvent.keyboard("{Enter}");
  expect(onSave.mock.calls).toEqual([[{ agentName: "Pip" }], [{ agentName: "Pippa" }]]);

  rerender(<BotNameField name="Pippa" pending={false} onSave={onSave} />);
  await userEvent.clear(field);
  await userEvent.tab();
  expect(field.value).toBe("Pippa");
});
