/*
 * Shows the Enterprise page and sends its inquiry form to the marketing service. The text fields
 * are uncontrolled: the browser holds their values, each input event copies them to session
 * storage, and a mount fills empty fields from there. A submit turns the form into FormData, which
 * sendInquiry maps to one request under the page's own QueryClient. Success clears the kept texts
 * and locks the form; a failure leaves them in place and shows the error, so the visitor can send
 * again.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import {
  type ComponentProps,
  type ReactNode,
  type RefObject,
  type SubmitEvent,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
} from "react";
import { InquiryKind } from "~/packages/api/gen/zumo/marketing/v1/marketing_pb.ts";
import { marketingClient } from "~/pages/api/clients/marketing.ts";
import { requireOnline } from "~/pages/api/require-online.ts";
import { useRequest } from "~/pages/api/use-request.ts";
import { parseRecord } from "~/pages/base/records.ts";
import { sessionKeys } from "~/pages/base/storage-keys.ts";
import { readStored, writeStored } from "~/pages/base/storage.ts";
import { ArticleMain } from "~/pages/ui/article.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";
import { MailLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";

export const enterprisePage: SitePage = {
  title: "Enterprise | Zumo",
  description: "Bring Zumo to your creative team.",
  component: EnterprisePage,
};

/** The page's own: on the website, no other has one. */
const queries = new QueryClient({ defaultOptions: { mutations: { networkMode: "always" } } });
/**
 * Handed to the call as its timeout: after 20 seconds it fails like any other request, and the
 * fields can be edited again.
 */
const longestWaitMs = 20_000;
/**
 * Value and label are the same string, so the service receives exactly what is shown, for example
 * “11–50” with its en dash. Rewording a label changes the data sent.
 */
const teamSizes = ["1–10", "11–50", "51–200", "201+"].map((size) => ({ value: size, label: size }));

function EnterprisePage() {
  return (
    <ArticleMain>
      <header>
        <h1>Zumo Enterprise</h1>
        <p>Give every team in your organization a creative computer of their own</p>
      </header>
      {/* Only scripts can send the form. */}
      <p className="hidden noscript:block">
        Tell us about your team and your creative work: <MailLink />
      </p>
      <QueryClientProvider client={queries}>
        <InquiryForm />
      </QueryClientProvider>
    </ArticleMain>
  );
}

function InquiryForm() {
  // The request's state drives the whole form: pending and success disable the fields, and an
  // error appears below the button.
  const inquiry = useRequest({ about: ["inquiry", ""], send: sendInquiry });
  const submit = (event: SubmitEvent<HTMLFormElement>) => {
    // Without this the browser would submit the form itself and load a new page.
    event.preventDefault();
    // FormData leaves out disabled fields, so it has to be built here, before the pending state
    // disables them. A form already sent isn't sent again.
    if (!inquiry.isSuccess) void inquiry.start(new FormData(event.currentTarget));
  };
  // Whoever comes back once more may write another one.
  const leave = useEffectEvent(() => {
    // A request that is still pending or has failed keeps its state when the visitor leaves; a
    // finished one is dropped.
    if (inquiry.isSuccess) inquiry.forget();
  });
  // The empty dependency list makes the cleanup run on unmount, not after each render. The effect
  // event lets it still read the latest isSuccess instead of the one from the first render.
  useEffect(() => () => leave(), []);
  const disabled = inquiry.isPending || inquiry.isSuccess;
  const messageId = useId();
  const form = useKeptTexts();
  return (
    <form
      ref={form}
      onSubmit={submit}
      onInput={({ currentTarget }) => keepTexts(currentTarget)}
      aria-busy={inquiry.isPending}
      className="grid gap-x-4 gap-y-6 sm:grid-cols-2 noscript:hidden"
    >
      <TextField
        label="First name"
        name="firstName"
        autoComplete="given-name"
        placeholder="First name"
        maxLength={100}
        disabled={disabled}
      />
      <TextField
        label="Last name"
        name="lastName"
        autoComplete="family-name"
        placeholder="Last name"
        maxLength={100}
        disabled={disabled}
      />
      <TextField
        label="Work email"
        name="email"
        type="email"
        autoComplete="email"
        placeholder="ana@studio.example"
        maxLength={254}
        disabled={disabled}
        className="sm:col-span-2"
      />
      <TextField
        label="Company"
        name="company"
        autoComplete="organization"
        placeholder="Company name"
        maxLength={200}
        disabled={disabled}
      />
      <Field label={<span>Team size</span>}>
        <Select
          aria-label="Team size"
          name="teamSize"
          size="lg"
          items={teamSizes}
          placeholder="Select team size"
          required
          disabled={disabled}
        />
      </Field>
      <Field
        label={<label htmlFor={messageId}>What would you like to do with Zumo?</label>}
        className="sm:col-span-2"
      >
        <Textarea
          id={messageId}
          name="message"
          rows={5}
          placeholder="Tell us about your team and your creative work."
          maxLength={5000}
          required
          disabled={disabled}
          className="min-h-36 rounded-xl px-4 py-3 text-base"
        />
      </Field>
      <div className="grid justify-items-start gap-4 sm:col-span-2">
        <Button type="submit" size="lg" pending={inquiry.isPending} disabled={inquiry.isSuccess}>
          {inquiry.isSuccess ? "Message sent" : inquiry.isPending ? "Sending…" : "Submit"}
        </Button>
        {inquiry.error !== null && (
          <ErrorNotice variant="banner" error={inquiry.error} className="w-full [&_p]:text-sm" />
        )}
        {inquiry.isSuccess && <output>Thanks for reaching out. We’ll be in touch.</output>}
      </div>
    </form>
  );
}

/** What a visitor has written outlasts a look at another page, and a reload, until it has arrived. */
function useKeptTexts(): RefObject<HTMLFormElement | null> {
  // Still null during the first render. React sets it before layout effects run, which is why the
  // effect below may assert that it is there.
  const form = useRef<HTMLFormElement>(null);
  // A layout effect runs before the browser paints, so restored text doesn't flash in after empty
  // fields.
  useLayoutEffect(() => {
    // Nothing stored, or a text that yields no record, ends as an empty object, and the fields
    // stay as they are.
    const kept = parseRecord(readStored("session", sessionKeys.inquiry) ?? "") ?? {};
    // The page is delivered with empty fields, in which somebody may have written before it went live.
    for (const field of textFieldsOf(form.current!)) {
      // Text already in the field wins over kept text: with “Ana” typed and “Eva” kept, “Ana”
      // stays, while an empty field becomes “Eva”. Kept values that aren't strings are passed
      // over.
      const text = kept[field.name];
      if (typeof text === "string") field.value ||= text;
    }
    // Stores the merged result at once, since text typed before React attached its handlers caused
    // no call of keepTexts.
    keepTexts(form.current!);
  }, []);
  return form;
}

function keepTexts(form: HTMLFormElement): void {
  // Builds pairs such as firstName and “Ana”, which become one object. Field names must differ, or
  // a later field would replace an earlier one. The whole snapshot is written each time, so
  // emptied fields are stored as empty too.
  const texts = textFieldsOf(form).map(({ name, value }) => [name, value]);
  writeStored("session", sessionKeys.inquiry, JSON.stringify(Object.fromEntries(texts)));
}

/** What is chosen belongs to its control, not to the field behind it. */
function textFieldsOf(form: HTMLFormElement): readonly (HTMLInputElement | HTMLTextAreaElement)[] {
  // The type argument names inputs alone, but the selector finds textareas as well; callers use
  // just name and value, which both kinds have.
  return [...form.querySelectorAll<HTMLInputElement>("input:not([name=teamSize]), textarea")];
}

async function sendInquiry(form: FormData): Promise<void> {
  // Comes before the call, and can run without a network because this page's mutations use the
  // network mode “always”, which doesn't pause them while offline.
  requireOnline();
  const text = (name: string) => {
    // FormData.get gives a string, a File or null; the last two become an empty string, so the
    // request's fields are strings in any case.
    const value = form.get(name);
    return typeof value === "string" ? value : "";
  };
  await marketingClient.submitInquiry(
    {
      kind: InquiryKind.ENTERPRISE,
      email: text("email"),
      firstName: text("firstName"),
      lastName: text("lastName"),
      company: text("company"),
      teamSize: text("teamSize"),
      message: text("message"),
    },
    { timeoutMs: longestWaitMs },
  );
  // Reached when the service has accepted the inquiry. A failure or timeout throws at the await
  // above, so the kept texts survive for another try.
  writeStored("session", sessionKeys.inquiry, undefined);
}

/**
 * The omitted props are set by TextField itself. Its spread comes after them, so a caller allowed
 * to pass an id could break the tie between label and input.
 */
interface TextFieldProps extends Omit<ComponentProps<typeof Input>, "id" | "size" | "required"> {
  readonly label: string;
}

/**
 * The className goes to the surrounding Field, not to the input, because column spans work on the
 * direct children of the form's grid.
 */
function TextField({ label, className, ...input }: TextFieldProps) {
  const id = useId();
  return (
    <Field label={<label htmlFor={id}>{label}</label>} className={className}>
      <Input id={id} size="lg" required {...input} />
    </Field>
  );
}

interface FieldProps {
  /**
   * The caller brings the element and ties it to the control: a label with htmlFor for text, or a
   * plain span for the Select, which carries its own aria-label.
   */
  readonly label: ReactNode;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

function Field({ label, className, children }: FieldProps) {
  return (
    <div className={cn("grid content-start gap-2 text-sm font-medium", className)}>
      {label}
      {children}
    </div>
  );
}
