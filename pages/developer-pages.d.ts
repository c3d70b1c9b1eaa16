/** True in builds that carry the developer pages; the bundler replaces it. */
// oxlint-disable-next-line no-underscore-dangle
declare const __DEVELOPER_PAGES__: boolean;
