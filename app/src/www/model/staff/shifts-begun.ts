interface ClockEvent {
  UserId: string;
  StoreId?: string;
  LogType: boolean;
}

/**
 * Of everybody's clock events, in order of time, those of the shifts that began in these stores. Whoever changes stores
 * during the day clocks out in another one, which would otherwise leave both without hours.
 */
export function shiftsBegunIn<Event extends ClockEvent>(
  storeIds: readonly string[],
  events: readonly Event[],
): Event[] {
  const storeOf = new Map<string, string | undefined>();
  return events.filter(({ UserId, StoreId, LogType }) => {
    if (LogType || !storeOf.has(UserId)) storeOf.set(UserId, StoreId);
    return storeIds.includes(storeOf.get(UserId) ?? '');
  });
}
