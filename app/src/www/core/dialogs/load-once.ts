/** Loads a dialog's code for the press that asks first. The button does nothing more until the dialog can open. */
export function loadOnce<T>(load: () => Promise<T>): () => Promise<T | undefined> {
  let isLoading = false;
  return async () => {
    if (isLoading) return undefined;
    isLoading = true;
    return load().finally(() => (isLoading = false));
  };
}
