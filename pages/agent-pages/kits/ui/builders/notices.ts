/*
 * Builds two notices as markup, one for a place with nothing in it and one for a failure, each
 * with a button if there is an action.
 */
import { element } from "../elements.ts";
import { icon } from "../icons.ts";

interface Empty {
  readonly icon?: string;
  readonly title?: string;
  readonly text?: string;
  readonly action?: string;
}

interface Failure {
  readonly text: string;
  readonly detail?: string;
  /** What the button says; empty for no button. */
  readonly action?: string;
}

/**
 * The action has no default, so a button appears only when asked for.
 */
export function empty({ icon: name = "layers", title = "", text = "", action }: Empty): string {
  return element(
    "div",
    { class: "zk-empty" },
    icon(name, 20),
    element("p", { class: "zk-title" }, title),
    element("p", {}, text),
    action ? element("button", { type: "button", class: "zk-btn" }, action) : "",
  );
}

/**
 * "Retry" stands in only for a missing action; an empty string passes the default and leaves the
 * button out. The alert role lets screen readers announce the notice when it is put into the page.
 */
export function error({ text, detail, action = "Retry" }: Failure): string {
  return element(
    "div",
    { class: "zk-error", role: "alert" },
    element("span", { class: "zk-state", "data-state": "failed" }),
    element("p", {}, text, detail ? element("span", {}, detail) : ""),
    action ? element("button", { type: "button", class: "zk-btn zk-sm" }, icon("retry", 14), action) : "",
  );
}
