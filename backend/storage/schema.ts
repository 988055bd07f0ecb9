/**
 * A row keeps the client's record whole in `body`, so that fields we do not know survive. The other
 * columns repeat what is searched, sorted or summed. Times are ISO text in UTC.
 */
export const SCHEMA = `
CREATE TABLE IF NOT EXISTS secrets (name TEXT PRIMARY KEY, value BLOB NOT NULL) STRICT;

CREATE TABLE IF NOT EXISTS counters (
  company_id TEXT NOT NULL, name TEXT NOT NULL, value INTEGER NOT NULL,
  PRIMARY KEY (company_id, name)
) STRICT, WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS accepted_writes (
  company_id TEXT NOT NULL, fingerprint TEXT NOT NULL,
  PRIMARY KEY (company_id, fingerprint)
) STRICT, WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS accounts (
  user_id TEXT PRIMARY KEY, user_name TEXT NOT NULL UNIQUE COLLATE NOCASE,
  company_id TEXT, password_hash TEXT, setup_url_id TEXT
) STRICT;

CREATE TABLE IF NOT EXISTS authors (user_id TEXT PRIMARY KEY) STRICT;

CREATE TABLE IF NOT EXISTS records (
  company_id TEXT NOT NULL, kind TEXT NOT NULL, key TEXT NOT NULL,
  id INTEGER NOT NULL, store_id TEXT, parent_key TEXT, body TEXT NOT NULL,
  PRIMARY KEY (company_id, kind, key)
) STRICT;
CREATE INDEX IF NOT EXISTS records_in_order ON records (company_id, kind, id);
CREATE INDEX IF NOT EXISTS records_by_parent ON records (company_id, kind, parent_key, id);
CREATE INDEX IF NOT EXISTS records_by_key ON records (key);
CREATE INDEX IF NOT EXISTS unsent_messages ON records (company_id, kind) WHERE body ->> 'DeliveryStatus' = 0;

CREATE TABLE IF NOT EXISTS contacts (
  company_id TEXT NOT NULL, contact_id TEXT NOT NULL,
  id INTEGER NOT NULL, revision INTEGER NOT NULL, store_id TEXT NOT NULL, type INTEGER NOT NULL,
  group_id TEXT, display_name TEXT NOT NULL COLLATE NOCASE, deleted INTEGER NOT NULL, joined_at TEXT,
  body TEXT NOT NULL,
  PRIMARY KEY (company_id, contact_id)
) STRICT;
CREATE INDEX IF NOT EXISTS contacts_by_revision ON contacts (company_id, revision);
CREATE INDEX IF NOT EXISTS contacts_by_type ON contacts (company_id, type, display_name);
CREATE INDEX IF NOT EXISTS contacts_by_joining ON contacts (company_id, store_id, joined_at);
CREATE INDEX IF NOT EXISTS contacts_by_group ON contacts (company_id, group_id);

CREATE TABLE IF NOT EXISTS contact_terms (
  company_id TEXT NOT NULL, term TEXT NOT NULL, field TEXT NOT NULL,
  contact_id TEXT NOT NULL, store_id TEXT NOT NULL,
  PRIMARY KEY (company_id, term, field, contact_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS contact_terms_by_contact ON contact_terms (contact_id, company_id);

-- state: 'sale', or 'parked', 'quote', 'voided' (a voided sale and its counter transaction), 'deleted'.
-- owed: what is due, as far as that is a debt.
CREATE TABLE IF NOT EXISTS transactions (
  company_id TEXT NOT NULL, transaction_id TEXT NOT NULL,
  id INTEGER NOT NULL, store_id TEXT NOT NULL, type INTEGER NOT NULL, state TEXT NOT NULL,
  completed INTEGER NOT NULL, customer_id TEXT, group_id TEXT, referrer_id TEXT, label_id TEXT,
  made_at TEXT NOT NULL, due_at TEXT, total REAL NOT NULL, total_due REAL NOT NULL, owed REAL NOT NULL,
  uncollected REAL NOT NULL, body TEXT NOT NULL,
  PRIMARY KEY (company_id, transaction_id)
) STRICT;
CREATE INDEX IF NOT EXISTS transactions_by_key ON transactions (transaction_id, company_id);
CREATE INDEX IF NOT EXISTS transactions_by_date ON transactions (company_id, store_id, made_at);
CREATE INDEX IF NOT EXISTS transactions_by_due_date ON transactions (company_id, store_id, due_at);
CREATE INDEX IF NOT EXISTS transactions_by_state ON transactions (company_id, store_id, completed, state, made_at);
CREATE INDEX IF NOT EXISTS transactions_by_customer ON transactions (company_id, customer_id, made_at);
CREATE INDEX IF NOT EXISTS transactions_by_group ON transactions (company_id, group_id) WHERE group_id NOT NULL;
CREATE INDEX IF NOT EXISTS transactions_by_referrer ON transactions (company_id, referrer_id) WHERE referrer_id NOT NULL;

CREATE TABLE IF NOT EXISTS transaction_lines (
  company_id TEXT NOT NULL, transaction_id TEXT NOT NULL, line_id TEXT NOT NULL,
  store_id TEXT NOT NULL, sequence TEXT NOT NULL, number INTEGER NOT NULL, offline_prefix TEXT NOT NULL,
  item_id TEXT, category_id TEXT, label_id TEXT,
  PRIMARY KEY (company_id, transaction_id, line_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS lines_by_number ON transaction_lines (company_id, store_id, sequence, number);
CREATE INDEX IF NOT EXISTS lines_by_id ON transaction_lines (line_id, company_id);
CREATE INDEX IF NOT EXISTS lines_by_item ON transaction_lines (company_id, item_id);

-- kind: 'booking', 'line booking', 'pickup', 'delivery', or 'status ' and a status code.
CREATE TABLE IF NOT EXISTS transaction_dates (
  company_id TEXT NOT NULL, transaction_id TEXT NOT NULL, store_id TEXT NOT NULL, kind TEXT NOT NULL, at TEXT NOT NULL,
  PRIMARY KEY (company_id, transaction_id, kind, at)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS dates_by_kind ON transaction_dates (company_id, store_id, kind, at);

-- output: 'Transactions' for a sale that the user made, 'Processes' for their share of the work on one unit.
CREATE TABLE IF NOT EXISTS employee_figures (
  company_id TEXT NOT NULL, transaction_id TEXT NOT NULL, position INTEGER NOT NULL,
  store_id TEXT NOT NULL, output TEXT NOT NULL, user_id TEXT NOT NULL, at TEXT NOT NULL,
  total REAL NOT NULL, original REAL NOT NULL, minutes REAL NOT NULL,
  PRIMARY KEY (company_id, transaction_id, position)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS employee_figures_by_date
  ON employee_figures (company_id, output, store_id, at, user_id, total, original, minutes);

CREATE TABLE IF NOT EXISTS outsourced_transactions (
  company_id TEXT NOT NULL, transaction_id TEXT NOT NULL, store_id TEXT NOT NULL, to_store_id TEXT NOT NULL,
  PRIMARY KEY (company_id, transaction_id)
) STRICT, WITHOUT ROWID;

-- What the reports add up: sales and quotes only, narrow and in order of time. Money is in cents.
-- is_debt: what is not paid of it is owed.
CREATE TABLE IF NOT EXISTS sales (
  company_id TEXT NOT NULL, store_id TEXT NOT NULL, made_at TEXT NOT NULL, id INTEGER NOT NULL, type INTEGER NOT NULL,
  transaction_id TEXT NOT NULL, customer_id TEXT, label_id TEXT,
  total INTEGER NOT NULL, tax INTEGER NOT NULL, paid INTEGER NOT NULL, is_debt INTEGER NOT NULL, surcharge INTEGER NOT NULL,
  items REAL NOT NULL, collected REAL NOT NULL, sub_items REAL NOT NULL, pieces REAL NOT NULL,
  minutes REAL NOT NULL, processed REAL NOT NULL, supply INTEGER NOT NULL,
  PRIMARY KEY (company_id, store_id, made_at, id)
) STRICT, WITHOUT ROWID;
CREATE UNIQUE INDEX IF NOT EXISTS sales_by_transaction ON sales (company_id, transaction_id);
CREATE INDEX IF NOT EXISTS sales_by_customer ON sales (company_id, customer_id, made_at, type);

-- original: before any surcharge or discount. own: after the line's. total: after the whole sale's too.
CREATE TABLE IF NOT EXISTS sale_lines (
  company_id TEXT NOT NULL, store_id TEXT NOT NULL, made_at TEXT NOT NULL, id INTEGER NOT NULL, type INTEGER NOT NULL,
  transaction_id TEXT NOT NULL, position INTEGER NOT NULL, item_id TEXT, category_id TEXT, label_id TEXT,
  quantity REAL NOT NULL, minutes REAL NOT NULL, original INTEGER NOT NULL, own INTEGER NOT NULL, total INTEGER NOT NULL,
  PRIMARY KEY (company_id, store_id, made_at, id, position)
) STRICT, WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS invoiced_transactions (
  company_id TEXT NOT NULL, transaction_id TEXT NOT NULL, invoice_id TEXT NOT NULL,
  PRIMARY KEY (company_id, transaction_id, invoice_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS invoiced_by_invoice ON invoiced_transactions (company_id, invoice_id);

CREATE TABLE IF NOT EXISTS payments (
  company_id TEXT NOT NULL, transaction_id TEXT NOT NULL, id INTEGER NOT NULL,
  store_id TEXT NOT NULL, register_id TEXT, method_id TEXT NOT NULL, amount REAL NOT NULL, tax REAL NOT NULL,
  paid_at TEXT NOT NULL,
  PRIMARY KEY (company_id, transaction_id, id)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS payments_by_date ON payments (company_id, store_id, paid_at);
CREATE INDEX IF NOT EXISTS payments_by_register ON payments (company_id, register_id, id);

-- open_from: every payment of the register with a lower id is in this closure or an earlier one.
CREATE TABLE IF NOT EXISTS closures (
  company_id TEXT NOT NULL, closure_id TEXT NOT NULL, store_id TEXT NOT NULL, register_id TEXT NOT NULL,
  closed_at TEXT NOT NULL, open_from INTEGER NOT NULL, body TEXT NOT NULL,
  PRIMARY KEY (company_id, closure_id)
) STRICT;
CREATE UNIQUE INDEX IF NOT EXISTS closures_by_register ON closures (company_id, register_id, closed_at);
CREATE INDEX IF NOT EXISTS closures_by_date ON closures (company_id, store_id, closed_at);

-- payment_id: negative once the payment is deleted.
CREATE TABLE IF NOT EXISTS closed_payments (
  company_id TEXT NOT NULL, payment_id INTEGER NOT NULL, closure_id TEXT NOT NULL,
  PRIMARY KEY (company_id, payment_id)
) STRICT, WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS closed_payments_by_closure ON closed_payments (company_id, closure_id);

-- based_on: the revision of the transaction that the client held when it made the row.
CREATE TABLE IF NOT EXISTS ledger (
  company_id TEXT NOT NULL, kind TEXT NOT NULL, key TEXT NOT NULL,
  id INTEGER NOT NULL, contact_id TEXT NOT NULL, transaction_id TEXT, based_on INTEGER, body TEXT NOT NULL,
  PRIMARY KEY (company_id, kind, key)
) STRICT;
CREATE INDEX IF NOT EXISTS ledger_by_contact ON ledger (company_id, kind, contact_id, id);
CREATE INDEX IF NOT EXISTS ledger_by_transaction ON ledger (company_id, kind, transaction_id, id);
`;
