/** The `info` of the navigation with which the cart leads back from a bundle that it has saved. */
export interface BundleReturn {
  bundleId: string;
  isNew: boolean;
}
