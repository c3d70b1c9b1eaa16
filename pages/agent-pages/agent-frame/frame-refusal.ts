/** Told to the page, in words for whoever wrote it. */
export class FrameRefusal extends Error {}

/** Trying again can't help. */
export class FinalFrameRefusal extends FrameRefusal {}
