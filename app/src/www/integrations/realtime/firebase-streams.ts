import { environment } from '@www/environments/environment';
import { settings } from '@www/environments/settings';
import { initializeApp } from 'firebase/app';
import { forceWebSockets, getDatabase, onValue, ref } from 'firebase/database';
import { doc, type DocumentSnapshot, getFirestore, onSnapshot, snapshotEqual } from 'firebase/firestore';
import { distinctUntilChanged, filter, map, Observable } from 'rxjs';
import type { RealtimeMessage } from './realtime';

const project = initializeApp(settings.realtime);
// The kit's other way to connect loads scripts, which the desktop program's content security policy forbids.
if (environment.isDesktopApp) forceWebSockets();

export function connectionState(): Observable<boolean> {
  const state = ref(getDatabase(project), '.info/connected');
  return new Observable((reports) => onValue(state, (snapshot) => reports.next(snapshot.val() === true)));
}

/**
 * Only the server's word counts. Offline the kit first answers from its empty cache, and the standing document would
 * then pass for a new message when the connection comes.
 */
export function companyDocument(companyId: string): Observable<RealtimeMessage | null> {
  const company = doc(getFirestore(project), 'Companies', companyId);
  return new Observable<DocumentSnapshot>((snapshots) =>
    onSnapshot(
      company,
      { includeMetadataChanges: true },
      (snapshot) => snapshots.next(snapshot),
      (error) => snapshots.error(error),
    ),
  ).pipe(
    filter((snapshot) => !snapshot.metadata.fromCache),
    distinctUntilChanged(snapshotEqual),
    map((snapshot) => (snapshot.data() as RealtimeMessage | undefined) ?? null),
  );
}
