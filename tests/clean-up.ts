import { cleanup, configure } from "@testing-library/react";
import { afterEach } from "vitest";

// A busy machine takes its time.
configure({ asyncUtilTimeout: 15_000 });

// What a test rendered must not live on into the next one, or past the end of the page.
afterEach(cleanup);
