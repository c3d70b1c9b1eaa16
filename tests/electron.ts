/** What `electron` answers in tests run by Node: tests hand in the rest as arguments. */
export const app = { isPackaged: false, getVersion: () => "1.0.0" };
