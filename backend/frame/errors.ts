/** Undoes the call and answers 200 with `Error`. An error status would make the client resend it ten times. */
export class Refusal extends Error {
  readonly field: string = 'Error';
}

/** The pages of the sign-up and of the reseller portal read `error` instead. */
export class AccountRefusal extends Refusal {
  override readonly field = 'error';
}

/** The caller lacks the right, or the record is not the caller's. */
export class NotAllowed extends AccountRefusal {
  constructor() {
    super('You do not have permission to do this.');
  }
}

/** Answers 401, which makes the client refresh its token. */
export class Unauthorized extends Error {}

/** The token is good, but belongs to a kind of caller that the route does not serve. */
export class WrongCaller extends Refusal {
  constructor() {
    super('This account may not do that.');
  }
}

/** Public look-ups go by the GUID alone, so no company may store a row under one that another holds. */
export class KeyTaken extends Refusal {
  constructor() {
    super('This id is already in use.');
  }
}
