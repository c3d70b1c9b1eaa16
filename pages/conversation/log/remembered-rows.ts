import { RecentValues } from "../model/recent-values.ts";
import type { RememberedRowOrder } from "./row-order.ts";

/** How each thread was drawn last, and the names of its tasks' rows (see `taskRowNames`). */
export const rememberedRows = new RecentValues<
  RememberedRowOrder & { readonly names: ReadonlyMap<string, string> }
>();
