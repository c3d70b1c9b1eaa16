/** Pages written by the agent reach nothing but themselves. */
export const frameContentPolicy =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data: blob:; media-src data: blob:; font-src data:; connect-src 'none'; frame-src 'none'; form-action 'none'; base-uri about:";

/** With no more than this, a frame shares its origin with nobody. */
export const frameSandboxFlags = "allow-scripts allow-forms";

/** Elements that could load, embed or announce something outside the page. */
export const unsafeFrameElements =
  "link,script[type=speculationrules],iframe,frame,object,embed,portal,fencedframe,noscript";
