/** As long as there is room for it. */
export function OutOfCreditsText() {
  return (
    <>
      <span className="min-w-0 truncate max-md:hidden">Your organization is out of credits.</span>
      <span className="min-w-0 truncate md:hidden">Out of credits.</span>
    </>
  );
}
