/**
 * For what has to be asked for first. Safari opens a window only at the press itself, and no longer once the back-end has
 * answered. Whoever gets nothing to show in it closes it again.
 */
export function openAtPress(features = ''): Window | null {
  const opened = window.open('', '_blank', features);
  opened?.document.write('Loading...');
  opened?.document.close();
  return opened;
}
