/*
 * Defines the page that offers the Mac app, with one sentence serving as both its search
 * description and its introduction.
 */
import { siteFlags } from "../flags.ts";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { InfoPage } from "../pieces/info-page.tsx";
import type { SitePage } from "../site-page.ts";

const downloadPageDescription = "The newest Zumo for Macs with Apple silicon on macOS 26 or later.";

export const downloadPage: SitePage = {
  title: "Download Zumo for Mac | Zumo",
  description: downloadPageDescription,
  component: DownloadPage,
};

function DownloadPage() {
  // The instructions appear only while `siteFlags.downloads` is on. `siteFlags.staffBuilds` then
  // picks the text: staff builds need a sign-in first and install as Zumo Dev, so the plain steps
  // would leave out half the way.
  return (
    <InfoPage title="Zumo for Mac" description={downloadPageDescription}>
      <div className="flex flex-col items-center gap-5 text-center">
        <DownloadAppButton mac />
        {siteFlags.downloads && (
          <p className="max-w-md text-sm text-balance text-fg-tertiary">
            {siteFlags.staffBuilds
              ? "Download for Mac opens Zumo Builds, which asks you to sign in. Download Zumo Dev there, move it to your Applications folder, then open it."
              : "Open the download, move the app to your Applications folder, then open it."}
          </p>
        )}
      </div>
    </InfoPage>
  );
}
