/*
 * Tests PagedRows against late and failed replies. Every fetch stays open until the test settles
 * it through its index in answers, so the test decides the order.
 */
import { expect, it } from 'vitest';
import { type Page, PagedRows } from './paged-rows';

const TEN = Array.from({ length: 10 }, (_, index) => index);

function listWithHeldReplies() {
  const answers: ((page: Page<number> | null) => void)[] = [];
  return { answers, list: new PagedRows<number>(() => new Promise((resolve) => answers.push(resolve))) };
}

it('ignores the reply to a load that another has overtaken', async () => {
  const { list, answers } = listWithHeldReplies();
  const loads = [list.reload(), list.reload()];
  // The newer load is answered first; the older reply must then not replace [2] with [1].
  answers[1]({ rows: [2], totalCount: 1 });
  answers[0]({ rows: [1], totalCount: 1 });
  await Promise.all(loads);
  expect(list.rows()).toEqual([2]);
});

it('stays on its page when the next one cannot be loaded', async () => {
  const { list, answers } = listWithHeldReplies();
  const first = list.reload();
  answers[0]({ rows: TEN, totalCount: 15 });
  await first;
  const second = list.pageChanged({ pageIndex: 1, pageSize: 10 });
  // Page 1 needs 20 rows and only 10 of 15 are held, so a fetch is waiting; null makes it fail.
  answers[1](null);
  await second;
  expect([list.pageIndex(), list.shown(), list.status()]).toEqual([0, TEN, 'ready']);
});
