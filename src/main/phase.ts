/** What the app as a whole is doing. While it is refused or updating it opens no window for anybody. */
export interface Phase {
  /** The first window is on its way; links may open one. */
  started: boolean;
  /** This copy of the app is not the one to run. */
  refused: boolean;
  updating: boolean;
  /** An engine that ends now stays ended. */
  quitting: boolean;
}
