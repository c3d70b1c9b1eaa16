import { createContext } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";

/** Opens what there is to know and to change about who is in a Space. */
export const ShareSpaceContext = createContext<(space: Space) => void>(() => undefined);
