import { onNewShadowRoot } from "./dom-guard.ts";
import { attributeOf, lowerCase, toText } from "./elements.ts";
import { getterOf, methodOf, replaceNative } from "./natives.ts";

// A form submits nothing: its page has listeners for that.

const { console } = window;
const inform = methodOf(console, "info");
replaceNative(HTMLFormElement.prototype, "submit", () => {
  inform(console, "Zumo ignored form.submit(): use requestSubmit(), which runs the page's submit handlers");
});

const targetOf = getterOf(Event.prototype, "target");
const submitterOf = getterOf(SubmitEvent.prototype, "submitter");
const cancel = methodOf(Event.prototype, "preventDefault");
const listen = methodOf(EventTarget.prototype, "addEventListener");

/** Only a dialog's form does anything by itself: it closes its dialog. */
function keepForm(event: Event): void {
  const submitter = submitterOf(event);
  const method =
    (submitter && attributeOf(submitter, "formmethod")) ?? attributeOf(targetOf(event), "method");
  if (lowerCase(toText(method)) !== "dialog") cancel(event);
}

listen(window, "submit", keepForm, true);
onNewShadowRoot((root) => void listen(root, "submit", keepForm, true));
