interface Place {
  iso_code?: string;
  names?: { en?: string };
}

/** The parts of a GeoIP2 city answer that are read. Any of them may be missing. */
export interface CityAnswer {
  traits?: { ip_address?: string };
  city?: Place;
  country?: Place;
  subdivisions?: Place[];
  postal?: { code?: string };
  location?: { latitude?: number; longitude?: number; time_zone?: string };
}

/** Finds out where the device is from its public address. */
export abstract class CityLookup {
  /** Gives nothing when the lookup cannot be started, and rejects when the service refuses. */
  abstract city(): Promise<CityAnswer | undefined>;
}
