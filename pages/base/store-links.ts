export const iosAppStoreLink = "https://apps.apple.com/app/zumo";
