import { useMutation } from "@tanstack/react-query";
import { type ComponentProps, type ReactNode, type SubmitEvent, useId, useRef } from "react";
import { InquiryKind } from "~/packages/api/gen/zumo/marketing/v1/marketing_pb.ts";
import { marketingClient } from "~/pages/api/clients/marketing.ts";
import { requireOnline } from "~/pages/api/require-online.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { ArticleMain } from "~/pages/ui/article.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";
import type { SitePage } from "../site-page.ts";

export const enterprisePage: SitePage = {
  title: "Enterprise | Zumo",
  description: "Bring Zumo to your creative team.",
  component: EnterprisePage,
};

const longestWaitMs = 20_000;
const teamSizes = ["1–10", "11–50", "51–200", "201+"].map((size) => ({ value: size, label: size }));

function EnterprisePage() {
  return (
    <ArticleMain>
      <header>
        <h1>Zumo Enterprise</h1>
        <p>Give every team in your organization a creative computer of their own</p>
      </header>
      <InquiryForm />
    </ArticleMain>
  );
}

function InquiryForm() {
  // Set at once: a second press may come before anything is drawn anew.
  const isTaken = useRef(false);
  const inquiry = useMutation({
    mutationFn: sendInquiry,
    onError: () => {
      isTaken.current = false;
    },
  });
  const submit = (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (isTaken.current) return;
    isTaken.current = true;
    inquiry.mutate(new FormData(event.currentTarget));
  };
  const disabled = inquiry.isPending || inquiry.isSuccess;
  const messageId = useId();
  return (
    <form onSubmit={submit} aria-busy={inquiry.isPending} className="grid gap-x-4 gap-y-6 sm:grid-cols-2">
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
        {inquiry.isError && (
          <ErrorNotice variant="banner" error={inquiry.error} className="w-full [&_p]:text-sm" />
        )}
        {inquiry.isSuccess && <output>Thanks for reaching out. We’ll be in touch.</output>}
      </div>
    </form>
  );
}

async function sendInquiry(form: FormData): Promise<void> {
  requireOnline();
  const text = (name: string) => {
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
}

interface TextFieldProps extends Omit<ComponentProps<typeof Input>, "id" | "size" | "required"> {
  readonly label: string;
}

function TextField({ label, className, ...input }: TextFieldProps) {
  const id = useId();
  return (
    <Field label={<label htmlFor={id}>{label}</label>} className={className}>
      <Input id={id} size="lg" required {...input} />
    </Field>
  );
}

interface FieldProps {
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
