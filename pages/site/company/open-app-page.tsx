import { Button } from "~/pages/ui/button.tsx";
import { InfoPage } from "../pieces/info-page.tsx";
import { TextLink } from "../pieces/links.tsx";
import type { SitePage } from "../site-page.ts";

const description = "Sign in, accept an invitation and change your settings in the Mac app.";

/** For the app's own addresses, which the documentation and the invitation's email name. */
export const openAppPage: SitePage = {
  title: "Open Zumo on your Mac | Zumo",
  description,
  component: OpenAppPage,
};

function OpenAppPage() {
  return (
    <InfoPage title="Open Zumo on your Mac" description={description}>
      <div className="grid justify-items-center gap-5 text-center">
        <Button size="lg" render={<a href="zumo://" />}>
          Open the Mac app
        </Button>
        <p className="text-sm text-fg-secondary">
          Is it not on this Mac yet? <TextLink to="/download">Get Zumo for Mac</TextLink>
        </p>
      </div>
    </InfoPage>
  );
}
