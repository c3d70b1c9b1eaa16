/** Has the browser forget the person's last press, in every frame. Tells whether there was one to forget. */
export function spendPress(): boolean {
  if (!navigator.userActivation.isActive) return false;
  // To hand a right on takes a press; nobody uses the right.
  postMessage(null, { targetOrigin: "/", delegate: "fullscreen" } as WindowPostMessageOptions);
  return true;
}
