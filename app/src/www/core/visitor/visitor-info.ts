/** Where this device is. A field is absent when the geolocation service has no value for it. */
export interface VisitorInfo {
  IP?: string;
  City?: string;
  CountryCode?: string;
  CountryName?: string;
  Latitude?: number;
  Longitude?: number;
  TimeZone?: string;
  ZipCode?: string;
  RegionCode?: string;
  RegionName?: string;

  // Added before the record is sent with an account call.
  ResellerId?: string;
  BaseUrl?: string;
  Email?: string;
  Password?: string;
  /** JSON text with the details of a new company. */
  Data?: string;
}
