/*
 * Defines the page for links that belong in the app, and offers the way into it that suits the
 * visitor's device.
 */
import { iosAppStoreLink } from "~/pages/base/store-links.ts";
import { macDownloadPage } from "~/pages/platform/media.ts";
import { Button } from "~/pages/ui/button.tsx";
import { InfoPage } from "../pieces/info-page.tsx";
import { useIosDevice } from "../pieces/ios-device.ts";
import type { SitePage } from "../site-page.ts";

const description = "Sign in, accept an invitation and change your settings in the app.";

/** For the app's own addresses, which the documentation and the invitation's email name. */
export const openAppPage: SitePage = {
  title: "Open the Zumo app | Zumo",
  description,
  component: OpenAppPage,
};

function OpenAppPage() {
  return (
    <InfoPage title="Open the Zumo app" description={description}>
      <div className="flex flex-wrap justify-center gap-3">
        {useIosDevice() ? (
          // The store also opens an app that is there already.
          <Button size="lg" render={<a href={iosAppStoreLink} />}>
            Get Zumo from the App Store
          </Button>
        ) : (
          <>
            <Button size="lg" render={<a href="zumo://" />}>
              Open the Mac app
            </Button>
            <Button size="lg" variant="secondary" render={<a href={macDownloadPage} />}>
              Get Zumo for Mac
            </Button>
          </>
        )}
      </div>
    </InfoPage>
  );
}
