// What a service process gets for `electron`.
export { net, systemPreferences } from "./surfaces/system.ts";
