// `npm run site`: the public website without the app.
import { createBuilder } from "vite";

const builder = await createBuilder({ logLevel: "warn" });
for (const half of ["site", "siteRenderer"]) await builder.build(builder.environments[half]);
console.log("The website is in dist/site, and npm run cloud serves it.");
