/*
 * Gathers the routes of the settings into one list for the router. Most collections get the same
 * create, update and delete routes, and differ in the check that keeps a record from being deleted
 * while something still refers to it. Extra fields bring their own hooks, and `setForEcommerce` is
 * a call of its own.
 */
import { setForEcommerce } from './ecommerce-method';
import { extraFieldRoutes } from './extra-fields-controller';
import { recordRoutes } from './record-routes';
import * as settings from './settings-records';
import { isCategoryInUse, isOnARegister, isUsedByAnItem, isUsedByATransaction } from './usage';

/**
 * A collection without `isInUse` deletes its record without looking for references, so a new
 * collection whose records are referred to needs a check here.
 */
export const settingsRoutes = [
  ...recordRoutes(settings.taxes, { isInUse: isUsedByATransaction.tax }),
  ...recordRoutes(settings.categories, { isInUse: isCategoryInUse }),
  ...recordRoutes(settings.attributes, { isInUse: isUsedByAnItem }),
  ...recordRoutes(settings.priceBooks),
  ...recordRoutes(settings.layouts),
  ...recordRoutes(settings.registers, { isInUse: isUsedByATransaction.register }),
  ...recordRoutes(settings.paymentMethods, { isInUse: isUsedByATransaction.paymentMethod }),
  setForEcommerce,
  ...recordRoutes(settings.surchargeDiscountLabels, { isInUse: isUsedByATransaction.label }),
  ...recordRoutes(settings.processLabels, { isInUse: isUsedByATransaction.processLabel }),
  ...recordRoutes(settings.notes),
  ...recordRoutes(settings.actions, { isInUse: isOnARegister }),
  ...recordRoutes(settings.printTemplates),
  ...recordRoutes(settings.emailTemplates),
  ...recordRoutes(settings.textMessageTemplates),
  ...recordRoutes(settings.pageTemplates),
  ...recordRoutes(settings.httpRequestTemplates),
  ...extraFieldRoutes,
];
