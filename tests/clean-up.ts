import { cleanup } from "@testing-library/react";
import { afterEach } from "vitest";

// What a test rendered must not live on into the next one, or past the end of the page.
afterEach(cleanup);
