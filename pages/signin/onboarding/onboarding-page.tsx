import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { sessionQuery } from "~/pages/api/queries.ts";
import { AuthGate } from "../auth-gate.tsx";
import { IntroductionFlow } from "./introduction-flow.tsx";
import { OnboardingFlow } from "./onboarding-flow.tsx";

/** Welcomes a new person: to a workspace of their own, or to the one they joined. */
export function OnboardingPage() {
  return (
    <AuthGate onboarding>
      <Welcome />
    </AuthGate>
  );
}

function Welcome() {
  const { data: session } = useQuery(sessionQuery);
  // Completing it changes the session, but not what the person is in the middle of.
  const [isIntroduction] = useState(session?.needsIntroduction ?? false);
  return isIntroduction ? <IntroductionFlow /> : <OnboardingFlow />;
}
