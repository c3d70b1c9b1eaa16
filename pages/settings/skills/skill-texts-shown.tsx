import "~/pages/ui/mentions.css";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { ExamplePromptBox } from "./example-prompt-box.tsx";
import { firstBulletItems, skillBody } from "./skill-texts.ts";

interface SkillPromptsProps {
  readonly name: string;
  /** A text with one prompt in each item of its lists. */
  readonly text: string;
}

/** What could be asked of a skill. */
export function SkillPrompts({ name, text }: SkillPromptsProps) {
  const prompts = firstBulletItems(text);
  const chip = (
    <span className="work-mention" data-kind="skill">
      <span className="work-mention-slash">/</span>
      {name}
    </span>
  );
  return prompts.length ? <ExamplePromptBox chip={chip} prompts={prompts} /> : null;
}

/** A skill's instructions to read. */
export function SkillMarkdown({ text }: { readonly text: string }) {
  return <MarkdownText text={skillBody(text)} html />;
}
