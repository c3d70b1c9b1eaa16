import { lazy } from "react";

/** The 3D view, whose code is read the first time a model shows. */
export const LazyModelView = lazy(() => import("./model-view.tsx"));
