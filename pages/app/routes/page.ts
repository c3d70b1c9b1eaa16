import { lazyRouteComponent, type RouteComponent } from "@tanstack/react-router";
import type { ComponentType } from "react";
import { InAppNotFoundPage } from "../not-found-page.tsx";

/**
 * A route's page, in a module of its own that loads when the route first shows. `false` stands for a page that this
 * build doesn't have, whose address then answers like one that leads nowhere.
 * Write out the loader's return type: without it, a page that reads its route's search makes a circle of types.
 */
export function page(load: (() => Promise<ComponentType>) | false): RouteComponent {
  return load ? lazyRouteComponent(async () => ({ default: await load() })) : InAppNotFoundPage;
}
