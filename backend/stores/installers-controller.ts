import { publicRoute } from '../frame/route';

/** This back-end publishes no installers, so there is no feed for any system. */
export const installerRoutes = [publicRoute('GET AppInstallers/GetYamelFile', {}, () => null)];
