/*
 * Looks up the id in the address, then either navigates on or shows a notice. An id goes from the
 * route through #open, which asks UrlService for the record, to #follow, which decides whether the
 * link still counts. Two signals choose the notice: one for a record that can't be followed, one
 * for no record at all.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { Utilities } from '@core/utilities/utilities';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { filter, map, type Observable, switchMap, tap } from 'rxjs';
import { UrlService } from './url-service';

/** Forwards the visitor of a short link to the address that the link stands for. */
@Component({
  selector: 'url',
  imports: [KIT],
  host: { class: 'page', role: 'main' },
  template: `
    @if (urlExpired()) {
      <empty-state icon="link_off" heading="Sorry, this page is expired." />
    } @else if (isUnknown()) {
      <empty-state
        icon="link_off"
        heading="This link could not be opened."
        message="Check the address and your connection, then try again."
      />
    }
  `,
})
export class UrlPage {
  readonly #busy = inject(Busy);
  readonly #logProvider = inject(LogProvider);
  readonly #modelFactory = inject(ModelFactory);
  readonly #router = inject(Router);
  readonly #urlService = inject(UrlService);

  protected readonly urlExpired = signal(false);
  protected readonly isUnknown = signal(false);

  /**
   * switchMap drops the lookup of an earlier id when a new one arrives, so a late reply can't
   * forward the visitor to the wrong address. An id that normalizes to an empty value starts no
   * lookup.
   */
  constructor() {
    inject(ActivatedRoute)
      .paramMap.pipe(
        map((parameters) => Utilities.normalizeGuidParam(parameters.get('id') ?? '')),
        filter(Boolean),
        switchMap((urlId) => this.#open(urlId)),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  #open(urlId: string): Observable<unknown> {
    // The router can keep this component when only the id changes, so the previous link's notices
    // are cleared first.
    this.urlExpired.set(false);
    this.isUnknown.set(false);
    return this.#urlService.getUrlInfo(urlId).pipe(
      this.#busy.untilReply(),
      tap((reply) => (reply ? this.#follow(reply, urlId) : this.isUnknown.set(true))),
    );
  }

  #follow(reply: object, urlId: string): void {
    const link = this.#modelFactory.createUrl();
    link.updateFrom(reply);
    this.#logProvider.log(['Url: ', { ...reply, Payload: link.Payload && '***' }]);

    // A link without an expiry date passes this test, since the optional call then yields
    // undefined.
    if (!link.Enabled || !link.UrlAddress || link.ExpiryDate?.isBefore()) {
      this.urlExpired.set(true);
      return;
    }
    // Replacing the address keeps the back button from landing here and being forwarded again.
    void this.#router.navigate([link.UrlAddress, urlId, ...(link.Payload ? [link.Payload] : [])], { replaceUrl: true });
  }
}
