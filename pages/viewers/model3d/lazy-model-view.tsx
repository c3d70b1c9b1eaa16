import { loadedLater } from "~/pages/ui/loaded-later.tsx";

/** The 3D view, whose code is read the first time a model shows. */
export const LazyModelView = loadedLater(async () => (await import("./model-view.tsx")).default);
