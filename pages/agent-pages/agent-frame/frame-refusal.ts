import { WordedError } from "~/pages/api/errors.ts";

/** Told to the page, in words for whoever wrote it. */
export class FrameRefusal extends WordedError {}

/** Trying again can't help. */
export class FinalFrameRefusal extends FrameRefusal {}
