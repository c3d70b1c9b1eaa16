import { createContext } from "react";
import type { ColorScheme } from "~/pages/base/theme.ts";
import { framePageUrl } from "~/pages/platform/media.ts";

/** Where the document comes from that hosts a page. Tests have no such address, and hand in the document itself. */
export const FrameHostContext = createContext<
  (scheme: ColorScheme) => { readonly src: string } | { readonly srcDoc: string }
>((scheme) => ({ src: framePageUrl(scheme) }));
