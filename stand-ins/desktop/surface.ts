import { EventEmitter } from "node:events";
import { complete } from "./complete.ts";

/** A part of the desktop that emits events and names what it lacks. */
export class Surface extends EventEmitter {
  constructor(name: string) {
    super();
    this.setMaxListeners(0);
    return complete(name, this);
  }
}
