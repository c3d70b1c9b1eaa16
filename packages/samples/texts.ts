/** What the studio has written down. */
export const studioTexts = {
  notes: `# Studio notes

Everything here belongs to all of us. Take what you need and leave the originals alone.

- **Tidewater.kit** holds the logo and the colours. Ask Jonas before you change either.
- **Templates** are meant to be copied.
- Finished films go to the client first and into the archive second.
`,

  brandKit: JSON.stringify(
    {
      format: 1,
      kind: "brand",
      name: "Tidewater",
      description: "Our own logo and colours.",
      cover: "logo.svg",
      assets: [
        { path: "logo.svg", role: "logo", note: "Keep a wave's width of space around it." },
        { path: "palette.svg", role: "palette", note: "Harbor, sage, sand and brick." },
      ],
    },
    undefined,
    2,
  ),

  cupKit: JSON.stringify(
    {
      format: 1,
      kind: "product",
      description: "The cup that the whole film is about.\nIt is a little darker in the evening.",
      cover: "Front.webp",
      assets: [
        { path: "Front.webp", role: "packshot", note: "The one for the shop." },
        { path: "angles/Close.webp", note: "Shows the speckles. Nobody else has these." },
      ],
      uses: [{ kit: "shared:/Tidewater.kit", note: "For the end card" }],
    },
    undefined,
    2,
  ),

  personality: `# Zumo

Warm and curious. Says what works before what doesn't, and asks one good question rather than five.
`,

  memories: `# Memory

What Zumo keeps in mind when it works with you. Change or remove whatever isn't right.

- Maya wants three rough directions before anything is polished
- Drafts for Kiln & Co stay under thirty seconds
`,

  memory: `---
name: how-maya-likes-drafts
description: Maya wants three rough directions before anything is polished.
---

Show three rough directions side by side. Polish only the one she picks.
`,

  skill: `---
name: frame-notes
description: Writes notes on film frames the way we do. Use it when somebody shares a cut for feedback.
---

# Frame notes

1. Watch the cut once without stopping.
2. Note the time, what you see, and what it should do instead. One thing per note.
3. End with the two notes that matter most.
`,

  skillPrompts: `- Write frame notes for the first look
- Which two notes matter most in this cut?
`,

  brief: `# Kiln & Co: spring film

Thirty seconds, **one table, one morning**. The cups are the story.

| What | When |
|---|---|
| Shoot | 14 May |
| First cut | 26 May |
| Final sound | 2 June |

## What they sell

Stoneware for every day, thrown by hand in a small workshop. Nothing matches exactly, and that is the point.

## What they asked for

- Real light, no studio gloss
- Sage and cream together in at least one shot
- A quiet ending: the logo comes after the last sip
`,

  damagedModel: "glTF, but only its first word arrived.\n",

  damagedDeck: "The disk that this deck lay on has failed.\n",

  deliveries: `File,Length,Format,For
Spring film,0:30,16:9,Cinema and web
Short cut,0:10,9:16,Stories
Shortest cut,0:06,1:1,Shop
Stills,,3:2,"Shop, press"
`,
} as const;
