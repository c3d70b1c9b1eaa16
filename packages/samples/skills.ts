/** The skills that every bot has. */
export const builtinSkills = [
  {
    name: "skill-builder",
    description: "Writes a new skill with you. Use it when you explain something for the second time.",
    prompts: ["Make a skill for how we name our files", "Turn what we just did into a skill"],
    markdown: `---
name: skill-builder
description: Writes a new skill with you. Use it when you explain something for the second time.
---

# Skill builder

1. Ask what should come out, and for one good example.
2. Write the steps as you would to a new colleague.
3. Save them as SKILL.md in a folder of its own under Skills.
`,
  },
  {
    name: "storyboard",
    description: "Turns a script into numbered frames with camera notes. Use it before anything is rendered.",
    prompts: ["Storyboard the opening scene", "Add camera notes to my frames"],
    markdown: `---
name: storyboard
description: Turns a script into numbered frames with camera notes. Use it before anything is rendered.
---

# Storyboard

Read the script once without drawing. Mark what changes in every beat; each change is a frame.
`,
  },
] as const;
