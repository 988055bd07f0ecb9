/*
 * Builds the forms of the setup wizard: the store details, filled from the known contact, and a
 * list of taxes that starts empty and takes rows made by createTaxRow.
 */
import { FormArray, FormControl, FormGroup, type ValidatorFn, Validators } from '@angular/forms';
import type { Contact } from '@model/contact/contact';

/**
 * The required check alone accepts a text of spaces; the pattern demands at least one other
 * character.
 */
const filledIn = [Validators.required, Validators.pattern(/\S/)];

/**
 * Being non-nullable, a control goes back to its starting value on reset instead of to null.
 */
const control = <T>(value: T, ...validators: ValidatorFn[]) =>
  new FormControl(value, { nonNullable: true, validators });
/**
 * Only the starting value is trimmed, and a missing one becomes an empty text; later input stays
 * as typed.
 */
const text = (value: string | null | undefined, ...validators: ValidatorFn[]) =>
  control(value?.trim() ?? '', ...validators);

/** Starts from what the company told the service about itself. */
export function createStoreDetailsForm(customer: Contact | undefined) {
  return new FormGroup({
    storeName: text(customer?.DisplayName, ...filledIn),
    phone: text(customer?.getPhoneNumber(), ...filledIn),
    email: text(customer?.Email, Validators.required, Validators.email),
    website: text(customer?.Website),
    addressLine1: text(customer?.address.getLine1(), ...filledIn),
    addressLine2: text(customer?.address.getLine2()),
    logo: text(customer?.Notes),
  });
}

export function createTaxRow(isInclusive: boolean) {
  return new FormGroup({
    Name: text('TAX', ...filledIn),
    // With as many decimals as the law has: 9.975 in Quebec.
    Rate: control(10, Validators.required, Validators.max(100)),
    IsInclusive: control(isInclusive),
  });
}

export function createTaxesForm() {
  return new FormGroup({ taxesArray: new FormArray<ReturnType<typeof createTaxRow>>([]) });
}

/**
 * Derived from the builders, so the types follow when a field is added.
 */
export type StoreDetailsForm = ReturnType<typeof createStoreDetailsForm>;
export type TaxesForm = ReturnType<typeof createTaxesForm>;
