import { cleanup, configure } from "@testing-library/react";
import { afterEach } from "vitest";
import { patienceMs } from "./patience.ts";

configure({ asyncUtilTimeout: patienceMs });

// What a test rendered must not live on into the next one, or past the end of the page.
afterEach(cleanup);
