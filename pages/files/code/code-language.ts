const languages = {
  js: "javascript",
  mjs: "javascript",
  cjs: "javascript",
  jsx: "jsx",
  ts: "typescript",
  mts: "typescript",
  cts: "typescript",
  tsx: "tsx",
  json: "json",
  jsonc: "json",
  yml: "yaml",
  yaml: "yaml",
  toml: "toml",
  html: "html",
  htm: "html",
  svg: "html",
  css: "css",
  py: "python",
  go: "go",
  rs: "rust",
  swift: "swift",
  sql: "sql",
  sh: "shellscript",
  bash: "shellscript",
  zsh: "shellscript",
  md: "markdown",
} as const;

export type CodeLanguage = (typeof languages)[keyof typeof languages];

/** The language that a file is written in, as far as its name tells. */
export function codeLanguageOfName(name: string): CodeLanguage | undefined {
  const dot = name.lastIndexOf(".");
  const extension = name.slice(dot + 1).toLowerCase();
  return dot >= 0 && Object.hasOwn(languages, extension)
    ? languages[extension as keyof typeof languages]
    : undefined;
}
