import { Button } from "~/pages/ui/button.tsx";
import { jobsAddress } from "../maker.ts";
import { InfoPage } from "../pieces/info-page.tsx";
import { joinUsDescription } from "./descriptions.ts";

export function JoinUsPage() {
  return (
    <InfoPage title="Join us" description={joinUsDescription}>
      <div className="flex justify-center">
        <Button size="lg" render={<a href={`mailto:${jobsAddress}`} target="_blank" rel="noreferrer" />}>
          Contact us
        </Button>
      </div>
    </InfoPage>
  );
}
