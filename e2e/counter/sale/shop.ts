import type { TestCompany } from '@backend/testing/controls-client';

/** The SKUs of goods that the demo shop has on its shelf. */
export const LINT_ROLLER = '9300000000019';
export const CEDAR_HANGER = '9300000000033';

/** Makes a label of the demo apply by itself to the whole sale. */
export async function makeAutomatic(backend: TestCompany, label: string, rules: object = {}): Promise<void> {
  const Rules = JSON.stringify({ Enabled: true, AutoApply: true, ...rules });
  await backend.patch('SurchargeDiscountLabels', label, { SingleItem: false, Rules });
}
