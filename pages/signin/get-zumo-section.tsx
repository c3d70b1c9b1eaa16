/*
 * Two rows of links, one to the iPhone app in its store and one to the Mac download. Both buttons
 * are rendered as anchors, so the browser itself follows them in a new tab, and the component
 * keeps no state and sends no request.
 */
import { iosAppStoreLink } from "~/pages/base/store-links.ts";
import { macDownloadUrl } from "~/pages/platform/media.ts";
import { Button } from "~/pages/ui/button.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";

/** Where the apps are to be had. */
export function GetZumoSection() {
  return (
    <SettingsSection title="Get Zumo">
      <SettingsField title="Zumo for iPhone" hint="On the App Store.">
        <Button size="sm" render={<a href={iosAppStoreLink} target="_blank" rel="noreferrer" />}>
          Open the App Store
        </Button>
      </SettingsField>
      <SettingsField title="Zumo for Mac" hint="For Macs with Apple silicon on macOS 26 or later.">
        <Button
          size="sm"
          variant="secondary"
          render={<a href={macDownloadUrl} target="_blank" rel="noreferrer" />}
        >
          Download
        </Button>
      </SettingsField>
    </SettingsSection>
  );
}
