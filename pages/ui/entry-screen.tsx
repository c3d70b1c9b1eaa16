import type { ReactNode } from "react";
import { BrandLogoLink } from "~/pages/ui/brand-logo-link.tsx";
import { cardVariants } from "~/pages/ui/card.tsx";
import { cn } from "~/pages/ui/class-names.ts";

type Props = { readonly title: string; readonly text: string; readonly children: ReactNode };

/** The whole window while the app can't be used: the logo and one card that says why. */
export function EntryScreen({ title, text, children }: Props) {
  return (
    <main className="fixed inset-0 flex flex-col items-center gap-12 overflow-auto bg-canvas px-4 pt-16 pb-8">
      <BrandLogoLink />
      <section className={cn(cardVariants({ surface: "card" }), "flex w-full max-w-96 flex-col gap-4 p-6")}>
        <h1 className="text-title">{title}</h1>
        <p className="text-body text-secondary">{text}</p>
        {children}
      </section>
    </main>
  );
}
