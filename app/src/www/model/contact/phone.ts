export class Phone {
  constructor(
    /** A label such as "Mobile". */
    public Name: string,
    public Number: string,
    public EnableTextMessage: boolean,
  ) {}
}
