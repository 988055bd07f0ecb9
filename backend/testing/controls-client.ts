import type {
  CompanyDescription,
  CompanyOptions,
  Fault,
  LedgerEntry,
  LoggedCall,
  OrderRequest,
  TerminalStep,
} from './controls-types';

// Uses only `fetch`, so that it runs in browser tests, in Node tests and in journeys.

export type Row = Record<string, unknown>;
export type TestCompany = CompanyDescription & CompanyControls;

type CallFilter = Pick<Fault, 'path' | 'method' | 'times'>;

/** Makes a company of its own for one test. Its catalogue, staff and customers are those in `backend/demo/`. */
export async function createTestCompany(backendUrl: string, options: CompanyOptions = {}): Promise<TestCompany> {
  const description = await post<CompanyDescription>(`${backendUrl}/api/test/companies`, options);
  return Object.assign(new CompanyControls(backendUrl, description.companyId), description);
}

/** A back-end that was started again on the same data file has the company's rows, but has to be told of its controls. */
export async function resumeTestCompany(backendUrl: string, company: CompanyDescription): Promise<void> {
  await post(`${backendUrl}/api/test/resume`, company);
}

/** Faults and the log of calls touch only this company. The controls themselves are never logged or faulted. */
class CompanyControls {
  /**
   * Calls without a token ("Stores/IsAlive", the log-in) do not say whose they are. A test tells the back-end by
   * using `host` as the back-end's host, or by giving the browser `cookie`.
   */
  readonly host: string;
  readonly cookie: { name: string; value: string; url: string };
  readonly #url: string;

  constructor(backendUrl: string, companyId: string) {
    this.host = `${backendUrl}/for/${companyId}`;
    this.cookie = { name: 'test-company', value: companyId, url: backendUrl };
    this.#url = `${backendUrl}/api/test/companies/${companyId}`;
  }

  /** A bearer token; by default the owner's, in the first store. */
  token(claims: Row = {}): Promise<string> {
    return this.control('token', claims);
  }

  /** Makes a call as the owner would from another device. */
  call<Reply = Row>(method: string, url: string, body?: unknown): Promise<Reply> {
    return this.control('call', { method, url, body });
  }

  /** The stored rows of a controller ("Items", "Contacts", "Transactions", "Registers", …), oldest first. */
  records<Record = Row>(controller: string, storeId?: string): Promise<Record[]> {
    return this.control('records', { controller, storeId });
  }

  /** The record with this GUID, `Name` or `DisplayName`. A variant goes by "Suit 2 piece Dry clean". */
  record<Record = Row>(controller: string, name: string, storeId?: string): Promise<Record> {
    return this.control('record', { controller, name, storeId });
  }

  /** Changes a record found as by `record`. A `Pin` of plain digits is hashed. */
  patch<Record = Row>(controller: string, name: string, changes: Row, storeId?: string): Promise<Record> {
    return this.control('patch', { controller, name, changes, storeId });
  }

  add<Record = Row>(controller: string, fields: Row, storeId?: string): Promise<Record> {
    return this.control('add', { controller, fields, storeId });
  }

  remove(controller: string, name: string, storeId?: string): Promise<void> {
    return this.control('remove', { controller, name, storeId });
  }

  /** Grants or refuses permissions, by their number, to the role with this name. */
  setPermissions(role: string, permissions: Record<number, boolean>): Promise<void> {
    return this.control('permissions', { role, permissions });
  }

  addOrder<Transaction = Row>(order: OrderRequest): Promise<Transaction> {
    return this.control('order', { order, storeId: order.storeId });
  }

  sales<Transaction = Row>(): Promise<Transaction[]> {
    return this.records('Transactions');
  }

  ledgers(contact: string): Promise<{ LoyaltyPoints: Row[]; InStoreCredits: Row[] }> {
    return this.control('ledgers', { contact });
  }

  async outbox(): Promise<{ emails: Row[]; texts: Row[] }> {
    return { emails: await this.records('QueuedEmails'), texts: await this.records('QueuedTextMessages') };
  }

  /** What the service itself has mailed to the address or texted to the number, such as codes; oldest first. */
  serviceMails(to: string): Promise<{ Subject: string; Copy: string }[]> {
    return this.control('serviceMails', { to });
  }

  /** The six digits in the last of those. */
  async lastCode(to: string): Promise<string> {
    return /\b\d{6}\b/.exec((await this.serviceMails(to)).at(-1)?.Copy ?? '')?.[0] ?? '';
  }

  /** The support tickets or the feedback that the service has had from anybody. */
  supportMessages(controller: 'SupportTickets' | 'Feedbacks'): Promise<Row[]> {
    return this.control('supportMessages', { controller });
  }

  /** Sends the messages and bills the subscribers that fall due within so many days. */
  advance(days: number): Promise<void> {
    return this.control('advance', { days });
  }

  /** New ledger rows stay pending, and move no balance, until `releaseLedgers`. */
  holdLedgers(): Promise<void> {
    return this.control('holdLedgers');
  }

  releaseLedgers(): Promise<void> {
    return this.control('releaseLedgers');
  }

  /** Each step answers one payment or refund. With no step left, a terminal approves after a moment. */
  scriptTerminal(...steps: TerminalStep[]): Promise<void> {
    return this.control('scriptTerminal', { steps });
  }

  /** The customer presents a card to the terminal that is waiting. */
  finishTerminal(state: 'approved' | 'declined' = 'approved'): Promise<void> {
    return this.control('finishTerminal', { state });
  }

  /** What the card processors have charged and refunded, oldest first. */
  charges(): Promise<LedgerEntry[]> {
    return this.control('charges');
  }

  /** The amounts that the vendor has charged the company through Stripe, and invoiced. */
  purchases(): Promise<{ charged: number[]; invoiced: number[] }> {
    return this.control('purchases');
  }

  /** Writes the company's realtime document. */
  publish(functionId: string, payload?: unknown): Promise<void> {
    return this.control('publish', { functionId, payload });
  }

  fail(calls: CallFilter & Pick<Fault, 'status' | 'body'> = {}): Promise<void> {
    return this.control('fault', { ...calls, kind: 'fail' });
  }

  cut(calls: CallFilter = {}): Promise<void> {
    return this.control('fault', { ...calls, kind: 'cut' });
  }

  /** Never answered, not even once the line is back; and nothing is done. */
  swallow(calls: CallFilter = {}): Promise<void> {
    return this.control('fault', { ...calls, kind: 'swallow' });
  }

  /** Answered with 200 and the log-in page of a guest network; nothing is done. */
  answerWithForeignPage(calls: CallFilter = {}): Promise<void> {
    return this.control('fault', { ...calls, kind: 'foreignPage' });
  }

  /** The work is done and stored; the reply waits for `release`. */
  hold(calls: CallFilter & Pick<Fault, 'forMs'> = {}): Promise<void> {
    return this.control('fault', { ...calls, kind: 'hold' });
  }

  /** The work is done and stored; the reply is lost. */
  dropReply(calls: CallFilter = {}): Promise<void> {
    return this.control('fault', { ...calls, kind: 'drop' });
  }

  /** The work is done and stored; the connection breaks in the middle of the reply. */
  halveReply(calls: CallFilter = {}): Promise<void> {
    return this.control('fault', { ...calls, kind: 'half' });
  }

  /** Sends the held replies and holds no more. */
  release(): Promise<void> {
    return this.control('release');
  }

  /** Cuts every call and the event stream, until `comeBack`. */
  goDown(): Promise<void> {
    return this.control('goDown');
  }

  /**
   * The network stays, and swallows every call, until `comeBack`: those made now, and the replies to those under way. Neither
   * is ever answered. The event stream stays open.
   */
  goSilent(): Promise<void> {
    return this.control('goSilent');
  }

  /** Ends every fault. */
  comeBack(): Promise<void> {
    return this.control('comeBack');
  }

  expireTokens(): Promise<void> {
    return this.control('expireTokens');
  }

  /** The calls that the company's clients made, oldest first; with `path`, those that begin with it. */
  calls(path = ''): Promise<LoggedCall[]> {
    return this.control('calls', { path });
  }

  async unknownPaths(): Promise<string[]> {
    return (await this.calls()).filter((call) => call.outcome === 404).map((call) => `${call.method} ${call.path}`);
  }

  /** Runs any control of `backend/test-controls/` by its name. */
  control<Reply>(name: string, input: object = {}): Promise<Reply> {
    return post(`${this.#url}/${name}`, input);
  }
}

async function post<Reply>(url: string, body: object): Promise<Reply> {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  if (!response.ok) throw new Error(`The test control ${url} failed: ${await response.text()}`);
  return (await response.json()) as Reply;
}
