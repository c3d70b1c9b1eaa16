/** The player of motion pieces, which most chats never need. */
export const loadMotionView = () => import("./view/motion-view.tsx");
