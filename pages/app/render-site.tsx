import { createMemoryHistory, isNotFound, RouterProvider } from "@tanstack/react-router";
import { renderToReadableStream } from "react-dom/server";
import { createSiteRouter } from "./site-router.ts";

declare global {
  /** The build has every import that waits for its page note its module here. */
  var loadedModules: Set<string>;
}
globalThis.loadedModules = new Set();

/** The addresses of all public pages that this build has. */
export async function siteAddresses(): Promise<readonly string[]> {
  const routes = Object.values(createSiteRouter(createMemoryHistory()).routesByPath);
  const paths = routes.map(({ fullPath }) => fullPath.replace(/(.)\/$/, "$1"));
  const { blogPosts } = await import("~/pages/site/content/blog-posts.ts");
  const posts = blogPosts.map(({ slug }) => `/blog/${slug}`);
  const known = [...new Set([...paths.filter((path) => !path.includes("$")), ...posts])];
  const found = await Promise.all(known.map(async (path) => ((await open(path)).isFound ? [path] : [])));
  return found.flat();
}

/**
 * The page at an address, for an unknown one that which says so: its HTML, and the modules that browsers load for it.
 */
export async function renderSite(
  address: string,
): Promise<{ readonly html: string; readonly modules: readonly string[] }> {
  const { router, modules } = await open(address);
  const failures: unknown[] = [];
  const stream = await renderToReadableStream(<RouterProvider router={router} />, {
    // Whatever comes later than the rest stays hidden until scripts run.
    progressiveChunkSize: Infinity,
    // A page that fails is otherwise written with a hole in it.
    onError: (error) => void failures.push(error),
  });
  await stream.allReady;
  if (failures.length > 0) throw new AggregateError(failures, `${address} can’t be written.`);
  return { html: await new Response(stream).text(), modules };
}

async function open(address: string) {
  const routeModules = await modulesOfRoutes;
  const router = createSiteRouter(createMemoryHistory({ initialEntries: [address] }));
  await router.load();
  const { matches } = router.state;
  const isFound = matches.length > 1 && !matches.some(({ error }) => isNotFound(error));
  const modules = matches.flatMap(({ routeId }) => routeModules.get(routeId) ?? []);
  return { router, isFound, modules };
}

/** A route loads its page only once, so each is asked for by itself before any page is written. */
const modulesOfRoutes = (async () => {
  const modules = new Map<string, readonly string[]>();
  for (const { id, options } of Object.values(createSiteRouter(createMemoryHistory()).routesById)) {
    loadedModules.clear();
    const load = options.component?.preload;
    await load?.();
    // Its styles would be missing without a word.
    if (load && loadedModules.size === 0)
      throw new Error(`${id} loads its page by another import than one that begins with “~/”.`);
    modules.set(id, [...loadedModules]);
  }
  return modules;
})();
