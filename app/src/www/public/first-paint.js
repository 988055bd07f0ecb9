// A dark shop must not flash white until the application has arrived. Themes keeps the entry.
try {
  if (localStorage.getItem('last-theme')?.endsWith(' Dark')) document.documentElement.classList.add('starts-dark');
} catch {
  // Nothing is kept for this page.
}
