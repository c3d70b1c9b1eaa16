/** Sets the page's clock, so that a state reads the same on every day. It goes on from there. */
export function setSimulatedClock(nowMs: number): void {
  const RealDate = Date;
  const aheadMs = nowMs - RealDate.now();
  globalThis.Date = new Proxy(RealDate, {
    construct: (target, values, constructor) =>
      Reflect.construct(target, values.length ? values : [target.now() + aheadMs], constructor) as Date,
    get: (target, name, receiver) =>
      name === "now" ? () => target.now() + aheadMs : (Reflect.get(target, name, receiver) as unknown),
  });
}
