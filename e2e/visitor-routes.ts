/** The pages that need no store user, by who opens them, spelt as in the route tables. */
export const VISITOR_ROUTES = {
  anybody: [
    ...['/app/start', '/app/start/customer', '/app/start/storeowner', '/app/start/storeowner/:email', '/app/login'],
    ...['/app/stripeconnection', '/payiframe', '/test', '/lazy', '/homÍe', '/api/:api', '/nowhere'],
    ...['/transaction/:transactionId', '/transaction/pay/:transactionId', '/transaction/receipt'],
    ...['/invoice/:invoiceId', '/invoice/pay/:invoiceId', '/invoice/receipt'],
    ...['/r/:token', '/sr/:token', '/url/:id'],
    ...['/signup/createuser', '/signup/companysetup/:id/:url/:payload'],
    ...['/lostpassword', '/lostpassword/resetpassword/:url/:userid', '/resellerapp/create'],
    ...['/help', '/help/:permalink', '/help/training-videos', '/help/create-support-ticket'],
    '/help/send-feedback/:feedbacktype',
    ...['/customerapp/login/:storeId', '/customerapp/signup/:storeId', '/customerapp/signup/:storeId/:customerId'],
    ...['/customerapp/booking/:storeId', '/customerapp/booking/:storeId/cancel/:bookingid'],
    ...['/customerapp/pickupdelivery/:storeId', '/customerapp/pickupdelivery/:storeId/cancel/:bookingid'],
  ],
  customer: ['/customerapp', '/customerapp/:storeId', '/customerapp/booking/:storeId'],
  reseller: ['/resellerapp'],
  author: ['/pages', '/pages/:permalink/edit'],
};

/**
 * The names are the keys of `VISITOR_ROUTES`, so a new group there widens this union, and
 * `LOG_INS` in visitors.ts then fails to compile until it says how that visitor logs in. A route
 * may stand in two groups: `/customerapp/booking/:storeId` is opened both by anybody and by a
 * logged-in customer. Each `:name` is filled in by `addressesFor`, and one without a value there
 * becomes "unknown".
 */
export type Visitor = keyof typeof VISITOR_ROUTES;
