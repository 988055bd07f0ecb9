import { MeasureUnit } from '../catalogue/measure-unit';
import { isTimed, turnaroundMinutes as minutesOfWork, type TimedItem } from '../catalogue/turnaround';
import { numeric } from '../transaction/line-amounts';
import { type TrackedLine, turnaroundMinutes } from '../transaction/progress';

interface Service extends TrackedLine {
  OriginalPrice?: number;
  Price?: number;
}

interface Diary<Line> {
  /** Minutes of a slot. */
  interval: number;
  productionPerHour?: number;
  itemOf: (line: Line) => TimedItem;
}

/**
 * An appointment takes somebody's time, also when nobody tracks the progress of its services: as much as if they did, and a
 * slot at least. So does what is sold by time in a unit that is none, such as a session. What comes along with a service that
 * has a time of its own takes none.
 */
export function giveTime<Line extends Service>(services: readonly Line[], diary: Diary<Line>): void {
  const { interval, productionPerHour, itemOf } = diary;
  const takesTime = services.some((line) => isTimed(itemOf(line)) && turnaroundMinutes(line) > 0);
  for (const line of services) {
    const { ProgressTracking, SoldBy, TurnaroundTimeMinutes, UnitText } = itemOf(line);
    if (ProgressTracking && SoldBy !== MeasureUnit.Time) continue;
    const work = {
      price: Math.max(numeric(line.OriginalPrice), numeric(line.Price)),
      quantity: numeric(line.Amount),
      productionPerHour,
    };
    const minutes = minutesOfWork({ ProgressTracking: true, SoldBy, TurnaroundTimeMinutes, UnitText }, work);
    line.TurnaroundTimeMinutes = takesTime && !isTimed(itemOf(line)) ? 0 : Math.max(interval, minutes);
  }
}
