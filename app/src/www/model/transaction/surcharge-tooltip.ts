import type { ModelServices } from '../model-services';

interface Surcharge {
  percentage: number;
  amount?: number;
  labelId?: string | null;
}

/** Such as "-10% Discount Seniors"; the amount shows only where there is no percentage. */
export function surchargeTooltip(services: ModelServices, { percentage, amount = 0, labelId }: Surcharge): string {
  const { stateProvider, utilitiesProvider } = services;
  const size = percentage
    ? utilitiesProvider.formatPercent(percentage)
    : utilitiesProvider.formatCurrency(amount, true);
  const kind = (percentage || amount) < 0 ? ' Discount ' : ' Surcharge ';
  const label = stateProvider.Store?.SurchargeDiscountLabels.find(
    (entry) => entry.SurchargeDiscountLabelId === labelId,
  );
  return size + kind + (label?.Name ?? '');
}
