/**
 * Holds the words, the sample script and the picture names that the API pages show, apart from
 * their layout. Each list is drawn in the order written here, and both variants of the page read
 * the same ones, so an edit shows on both. This first text serves as the description of the
 * general API page; the developers' page takes its own from the audience data.
 */
export const apiProductDescription =
  "An agentic creative endpoint for images, video and 3D. Send a brief and source files. Zumo’s cloud agents plan, generate, edit and render, then return finished work to your app.";

/**
 * The order tells the story from brief to delivery, so a new step belongs where it happens and not
 * at the end.
 */
export const productionSteps = [
  {
    title: "Understand the brief",
    copy: "Inspect the product photos and the brand guide. Plan shots, lighting and output formats.",
  },
  {
    title: "Make the material",
    copy: "Generate images, footage and audio, or build and render a scene in Blender.",
  },
  {
    title: "Finish the film",
    copy: "Edit and assemble the shots, mix the audio, crop each cut, and encode the final files with FFmpeg.",
  },
  {
    title: "Deliver the project",
    copy: "Save the finished cuts and the editable files. Your app collects the results, and can return to the project for revisions.",
  },
] as const;

/**
 * Reaches the page exactly as typed, spaces and line breaks included, so indenting it to match the
 * code around it would show. A backtick or a dollar sign before a brace would need escaping. The
 * values form a chain: image becomes the first_frame of shot, and shot is the value that export
 * writes as "launch-shot".
 */
export const sampleWorkflow = `image = zumo.image.generate(
    name = "hero",
    model = "nano-banana-pro",
    prompt = "A cream leather bag on a pedestal, warm studio light",
)
shot = zumo.video.generate(
    name = "motion",
    model = "h3-max",
    first_frame = image,
    prompt = "A slow orbit around the bag",
    duration = 5,
)
export(name = "launch-shot", value = shot, format = "mp4")`;

/**
 * Shown below the sample script, whose chained steps give the second point its example: a new
 * prompt for the video leaves the inputs of the image as they were.
 */
export const scriptPoints = [
  {
    title: "Check before you run",
    copy: "The workflow’s types are validated, and its plan can be inspected, before any generation is submitted.",
  },
  {
    title: "Rebuild what changed",
    copy: "Completed steps whose inputs didn’t change can reuse their results. A new camera move reuses the source image.",
  },
  {
    title: "Keep the full record",
    copy: "Prompts, model versions, inputs and outputs stay recorded with the run, beside the editable workflow.",
  },
] as const;

/**
 * Shown beside the text on whole catalogs, and separate from productionSteps: these stages follow
 * a job from the calling app's side, those follow the work inside it.
 */
export const jobStages = [
  {
    title: "Submit each job",
    copy: "Send the job’s assets, brief and delivery requirements. Production runs independently of the request that started it.",
  },
  {
    title: "Follow the production",
    copy: "Track progress and tool activity across jobs that run for a long time. When a decision is needed, bring the agent’s questions and approvals into your interface.",
  },
  {
    title: "Collect the results",
    copy: "Retrieve finished files as jobs complete. Each project stays available for the next revision or product variation.",
  },
] as const;

/**
 * The page uses title as the key, so each has to differ. A picture is a bare file name that the
 * page turns into an address when it renders, and send and receive fill the two rows under it.
 */
export const applications = [
  {
    title: "Product photography",
    picture: "generated-cosmetics-assets.webp",
    alt: "Illustrative product photo of cosmetics on a pedestal",
    send: "Product photos, brand guide, catalog",
    receive: "Retouched images and crops for each format",
  },
  {
    title: "Video production",
    picture: "generated-bag-campaign.webp",
    alt: "Illustrative campaign still of a cream leather bag",
    send: "Footage, creative brief, output formats",
    receive: "Edited film, alternate cuts, source assets",
  },
  {
    title: "3D and rendering",
    picture: "hero-records.webp",
    alt: "Illustrative 3D render of vinyl records",
    send: "Product model, visual references, render requirements",
    receive: "Blender scene, rendered frames, encoded animation",
  },
] as const;
