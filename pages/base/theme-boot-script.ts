/**
 * Sets the theme while the head is read, before anything is painted. It stands in the shell page as text, so it uses
 * nothing from outside itself.
 */
export const themeBootScript = `(() => {
  const key = "zumo.theme";
  const apply = () => {
    let stored = null;
    try {
      stored = localStorage.getItem(key);
    } catch {}
    document.documentElement.dataset.theme = stored === "light" || stored === "dark" ? stored : "system";
    window.dispatchEvent(new Event("zumo:theme-change"));
  };
  apply();
  window.addEventListener("storage", (event) => {
    if (event.key === key || event.key === null) apply();
  });
})();`;
