/** Undoes the call and answers 200 with `Error`. An error status would make the client resend it ten times. */
export class Refusal extends Error {}

/** Answers 401, which makes the client refresh its token. */
export class Unauthorized extends Error {}
