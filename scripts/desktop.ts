// Usage: desktop bundle|run|package. The program carries the brand of app/settings.json, as the interface does.
import electron from 'electron/package.json';
import { bundleProgram } from '../app/bundle';
import { notarizeBuild } from '../app/notarize';
import settings from '../app/settings.json';
import { version } from '../package.json';
import { run } from './run';

async function makeInstaller(): Promise<void> {
  const { build } = await import('electron-builder');
  const { desktopDownloadSite } = settings.brands[settings.brand as keyof typeof settings.brands];
  await build({
    projectDir: 'app',
    publish: 'never',
    config: {
      electronVersion: electron.version,
      extraMetadata: { version },
      afterSign: notarizeBuild,
      // The update feed lies beside the installers that the interface links to.
      publish: { provider: 'generic', url: desktopDownloadSite },
    },
  });
}

if (!(await run(`npm run -s generate-package ${settings.brand}`))) process.exit(1);
await bundleProgram('dist/desktop');

const [step] = process.argv.slice(2);
if (step === 'run' && !(await run('electron app'))) process.exit(1);
if (step === 'package') await makeInstaller();
