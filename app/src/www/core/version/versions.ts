type Version = [major: number, minor: number, patch: number];

/** The stored form of a minimum version: 18.57 means 18.5.7, and 18.512 means 18.5.12. */
function readStoredForm(text: string): Version | undefined {
  const match = /^(\d+)(?:\.(\d)(\d*))?$/.exec(text);
  return match ? [Number(match[1]), Number(match[2] ?? 0), Number(match[3] ?? 0)] : undefined;
}

function readRunningVersion(text: string): Version | undefined {
  const match = /^(\d+)\.(\d+)\.(\d+)$/.exec(text);
  return match ? [Number(match[1]), Number(match[2]), Number(match[3])] : readStoredForm(text);
}

/** A version that cannot be read never counts as outdated: that would lock the till. */
export function isOutdated(running: string, minimum: string | number | null | undefined): boolean {
  const have = readRunningVersion(running);
  const need = readStoredForm(String(minimum ?? '').trim());
  if (!have || !need) return false;
  return (have[0] - need[0] || have[1] - need[1] || have[2] - need[2]) < 0;
}

/** The installer that an update feed offers, as an absolute address; empty when it names none. */
export function findInstaller(feed: string, os: string, downloadSite: string): string {
  const entry = /^\s*-\s*url:\s+/i;
  const wanted = os.includes('mac') ? /\.dmg(\s|$)/ : entry;
  const name = feed
    .split(/\r?\n/)
    .find((line) => wanted.test(line))
    ?.replace(entry, '')
    .trim();
  if (!name) return '';
  return /^https?:/i.test(name) ? name : downloadSite + name;
}
