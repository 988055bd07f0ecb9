/*
 * Ties one of the store's payment methods to a register for online sales and clears that tie on
 * the others. Both ids are looked up in the store's lists before anything is written, so an answer
 * of false leaves the methods unchanged.
 */
import { z } from 'zod';
import { route } from '../frame/route';
import { paymentMethods, registers } from './settings-records';

/** A store has one method for online payments, so choosing it takes the mark off the others. */
export const setForEcommerce = route(
  'POST PaymentMethods/SetForEcommerce',
  { params: { registerId: z.string() }, body: z.looseObject({ PaymentMethodId: z.string() }) },
  (context, { registerId, body }) => {
    const methods = paymentMethods.list(context);
    const chosen = methods.find(({ PaymentMethodId }) => PaymentMethodId === body.PaymentMethodId);
    if (!chosen || !registers.list(context).some(({ RegisterId }) => RegisterId === registerId)) return false;

    for (const method of methods) {
      const EcommerceRegisterId = method === chosen ? registerId : null;
      // Methods that already have the right value aren't written, so a repeat changes nothing.
      if (method['EcommerceRegisterId'] !== EcommerceRegisterId)
        paymentMethods.update(context, method, { EcommerceRegisterId });
    }
    return true;
  },
);
