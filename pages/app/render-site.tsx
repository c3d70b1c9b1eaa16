import { createMemoryHistory, isNotFound, RouterProvider } from "@tanstack/react-router";
import { renderToReadableStream } from "react-dom/server";
import { createSiteRouter } from "./site-router.ts";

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

/** The HTML of the page at an address; for an unknown one that of the page which says so. */
export async function renderSite(address: string): Promise<string> {
  const { router } = await open(address);
  const stream = await renderToReadableStream(<RouterProvider router={router} />, {
    // Whatever comes later than the rest stays hidden until scripts run.
    progressiveChunkSize: Infinity,
  });
  await stream.allReady;
  return new Response(stream).text();
}

async function open(address: string) {
  const router = createSiteRouter(createMemoryHistory({ initialEntries: [address] }));
  await router.load();
  const { matches } = router.state;
  const isFound = matches.length > 1 && !matches.some(({ error }) => isNotFound(error));
  return { router, isFound };
}
