// generate-package stamps a brand into main.template.ts and writes it as src/main.ts. Edit the template only.
import { createElectronHost } from '@desktop/host/electron-host';
import { Shell } from '@desktop/shell';

new Shell(createElectronHost(), {
  appName: '{{appName}}',
  appNameLower: '{{appNameLower}}',
  domain: '{{domain}}',
}).start();
