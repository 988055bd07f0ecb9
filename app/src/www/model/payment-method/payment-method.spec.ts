/*
 * Checks how a payment method unpacks its JSON texts into denominations and processor settings,
 * and what it makes of them.
 */
import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';

describe('PaymentMethod', () => {
  it('counts its denominations', () => {
    const Breakup = json([{ Name: 'Cash', Values: ['20', '0.5'] }]);
    const [cash] = filled(entityWorld().factory.createPaymentMethod(), { Breakup }).BreakupArray;
    expect(cash.total).toBe(0);
    // The counts start at 0, so the total does too; now 3 × 20 + 2 × 0.5 = 61.
    [cash.Values[0].NumberValue, cash.Values[1].NumberValue] = [3, 2];
    expect(cash.total).toBe(61);
  });

  it('fills post data with its settings first, and logs none of it', () => {
    const { factory, logged } = entityWorld();
    // `$&` would be expanded by a plain string replacement, and the setting named like a common
    // tag must win over the app's version.
    const settings = [
      { Key: 'Key', Value: 'se<cret$&' },
      { Key: 'SoftwareVersion', Value: 'pinned' },
    ];
    const method = filled(factory.createPaymentMethod(), { Processor: json({ Key: 'p', Value: json(settings) }) });
    const processor = { PaymentsPostData: '<r>{Key}|{SoftwareVersion}|{Amount}|{TransactionId}</r>' };

    expect(method.replaceProcessorTags(12.499, processor, { TransactionId: 't' })).toBe(
      '<r>se<cret$&|pinned|12.50|t</r>',
    );
    expect(logged()).not.toContain('cret');
  });
});
