// What a service process gets for `electron`.
export { net } from "./surfaces/system.ts";
