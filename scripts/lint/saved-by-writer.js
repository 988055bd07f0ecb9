/** These keep rules of their own, or are made once and never changed. */
const OTHERS = ['Contact', 'Transaction', 'TransactionDetail', 'RegisterClosure', 'QueuedServiceRequest'];
const SAVES = {
  ModelBase: ['save', 'saveWithOutcome'],
  Company: ['saveCompany'],
  Store: ['submitChanges'],
  StorageProvider: ['save', 'saveOnline', 'saveWithOutcome'],
  HttpServiceProvider: ['putObject'],
};

/**
 * Every device holds copies, so a record that is sent whole undoes what others have changed. `RecordWriter` merges them;
 * a record that travels in a way of its own goes there as the option `send`.
 */
export const savedByWriter = {
  meta: {
    type: 'problem',
    schema: [],
    messages: { writer: 'Save the record through RecordWriter, which keeps what another device has changed.' },
  },
  create(context) {
    const services = context.sourceCode.parserServices;
    const namesOf = (node) => {
      const type = services.getTypeAtLocation(node).getNonNullableType();
      return (type.types ?? [type]).map(({ symbol }) => symbol?.name);
    };
    const isSend = (node) => node.type === 'Property' && node.key.name === 'send';
    return {
      'CallExpression > MemberExpression.callee'(node) {
        const [method] = services.getSymbolAtLocation(node.property)?.declarations ?? [];
        if (!SAVES[method?.parent?.name?.text]?.includes(method.name.text)) return;
        const isOther = namesOf(node.object).some((name) => OTHERS.includes(name));
        if (isOther || context.sourceCode.getAncestors(node).some(isSend)) return;
        context.report({ node: node.property, messageId: 'writer' });
      },
      'Property[key.name="method"][value.value="PUT"]'(node) {
        context.report({ node, messageId: 'writer' });
      },
    };
  },
};
