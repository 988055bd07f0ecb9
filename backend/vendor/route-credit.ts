/*
 * Answers with the company's balance of prepaid route calculations, after taking one off and
 * storing the result when `deduct` is set.
 */
import { z } from 'zod';
import { route } from '../frame/route';
import { companies, companyOf } from '../stores/store-records';

export const routeBalanceRoute = route(
  'GET googlemaps/GetRouteBalance',
  { params: { deduct: z.stringbool().default(false) } },
  (context, { deduct }) => {
    const company = companyOf(context);
    // `Number(true)` is 1, so 5 becomes 4, while 0 stays 0.
    const balance = Math.max(0, company.PrePaidRouteCalculationBalance - Number(deduct));
    if (deduct) companies.update(context, company, { PrePaidRouteCalculationBalance: balance });
    return { prePaidRouteCalculationBalance: balance };
  },
);
