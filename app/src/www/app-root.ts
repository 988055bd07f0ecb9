/*
 * Forms the frame around all routed pages and starts the services that run as long as the
 * application does. The constructor sets up theme, icons and listeners; `ngOnInit` and two timers
 * add what can wait: the visitor's data, the main content element and the maps script. Most
 * results go into the shared state provider, where the rest of the application finds them.
 * Subscriptions all pass through one helper that ends them with the component.
 */
import { BreakpointObserver } from '@angular/cdk/layout';
import { Location } from '@angular/common';
import { Component, computed, DestroyRef, ElementRef, inject, type OnInit, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatIconRegistry } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';
import { NavigationEnd, NavigationError, Router, RouterOutlet } from '@angular/router';
import { DeviceService } from '@core/device/device-service';
import { guardAgainstDoubleTaps } from '@core/device/double-tap-guard';
import { keepFocus } from '@core/device/kept-focus';
import { observeViewSize } from '@core/device/view-sizes';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { NavigationFollower } from '@core/routing/navigation-follower';
import { themeClasses, Themes } from '@core/session/themes';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { GeoIpProvider } from '@core/visitor/map-info';
import { StaleCode } from '@core/version/stale-code';
import { VisitorInfoServiceProvider } from '@core/visitor/visitor-info-service-provider';
import { KIT } from '@shared/kit';
import { first, fromEvent, type Observable, switchMap, timer } from 'rxjs';
import { environment } from './environments/environment';
import { MapsScript } from './integrations/maps/maps-script';

/**
 * Icon names with their files under assets/images.
 */
const ICONS_BESIDE_THE_FONT = { teamviewer_icon: 'teamviewerlogo.svg', barcode_reader: 'barcodereader.svg' };

@Component({
  selector: 'app-root',
  imports: [KIT, RouterOutlet],
  templateUrl: './app-root.html',
  styleUrl: './app-root.scss',
})
export class AppRoot implements OnInit {
  readonly #destroyRef = inject(DestroyRef);
  readonly #deviceService = inject(DeviceService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #location = inject(Location);
  readonly #logProvider = inject(LogProvider);
  readonly #mapsScript = inject(MapsScript);
  readonly #visitorInfoServiceProvider = inject(VisitorInfoServiceProvider);
  protected readonly stateProvider = inject(StateProvider);

  protected readonly themeClasses = computed(() =>
    themeClasses(this.stateProvider.selectedTheme, this.stateProvider.selectedThemeType),
  );

  /**
   * Reading it before the view exists throws. An outlet that is not activated shows no page.
   */
  private readonly outlet = viewChild.required(RouterOutlet);
  /**
   * True after a navigation failed with no page on screen; the next one that succeeds clears it.
   */
  protected readonly hasNoPage = signal(false);

  constructor() {
    const state = this.stateProvider;
    // In a frame, `window.self` and `window.top` differ, and the class lets styles tell.
    document.body.classList.toggle('iframe-embedded', window.self !== window.top);
    inject(Themes).start();
    inject(NavigationFollower).start();
    // The guard returns the function that removes it, which runs when the component is destroyed.
    this.#destroyRef.onDestroy(guardAgainstDoubleTaps());
    keepFocus();
    // Only the state at the start; it is not followed from here.
    inject(ConnectionStatusProvider).IsOnline = navigator.onLine;
    for (const [name, file] of Object.entries(ICONS_BESIDE_THE_FONT)) {
      // Angular's icon registry refuses a plain string as an address. The file names come from the
      // constant above.
      const address = inject(DomSanitizer).bypassSecurityTrustResourceUrl(`assets/images/${file}`);
      inject(MatIconRegistry).addSvgIcon(name, address);
    }

    this.#on(observeViewSize(inject(BreakpointObserver)), (size) => {
      state.viewSizeChange.next(size);
      this.#logProvider.log(`viewSize: ${ViewSize[size]}`);
    });
    this.#on(inject(Router).events, (event) => {
      // Only a failure with an empty outlet counts. If a later navigation fails, the page already
      // shown stays, and no offer is needed.
      if (event instanceof NavigationError && !this.outlet().isActivated) this.#offerFirstPageAgain(event.url);
      if (event instanceof NavigationEnd) this.hasNoPage.set(false);
    });
    // Fetched here because `inject` throws in the callback below, which runs after the constructor
    // has ended.
    const staleCode = inject(StaleCode);
    // Until then, the page offers a reload by itself.
    const firstPage = inject(Router).events.pipe(first((event) => event instanceof NavigationEnd));
    // The watch begins with the first page that opens. Its values are ignored; subscribing is what
    // keeps it running.
    this.#on(firstPage.pipe(switchMap(() => staleCode.watch())), () => undefined);
    this.#on(fromEvent(window, 'resize'), (event) => state.WindowSizeChange.next(event));
    this.#on(timer(1000), () => this.#loadMaps());
  }

  ngOnInit(): void {
    const state = this.stateProvider;
    this.#on(timer(500), () => {
      // An element that is already set stays. The query's null becomes undefined when nothing
      // matches.
      state.mainContent ??= this.#element.querySelector<HTMLElement>('.main-content') ?? undefined;
    });
    this.#on(this.#visitorInfoServiceProvider.getVisitorInfo(GeoIpProvider.MaxMind), (visitor) => {
      // Later entries win: fresh visitor data replaces the old, and the reseller's id from the
      // state replaces any in that data.
      state.currentVisitorInfo = { ...state.currentVisitorInfo, ...visitor, ResellerId: state.resellerId };
    });
  }

  protected reload(): void {
    location.reload();
  }

  #offerFirstPageAgain(address: string): void {
    this.hasNoPage.set(true);
    // The router puts the address back to what it was, and a reload would open the start page.
    setTimeout(() => this.#location.replaceState(address));
  }

  #loadMaps(): void {
    // Both must hold, so a browser on an iOS device gets the ordinary key.
    const isiOS = environment.isMobileApp && this.#deviceService.isiOS;
    if (isiOS) this.#logProvider.log('This is an iOS device. Setting appropriate key');
    this.#mapsScript
      .load(isiOS ? environment.apiKeyIOS : environment.apiKey)
      .catch(() => this.#logProvider.log('Google Maps JS failed to load'));
  }

  /**
   * The reference is passed in because `ngOnInit` runs outside the injection context, where
   * `takeUntilDestroyed` could not find it by itself.
   */
  #on<T>(events: Observable<T>, handle: (event: T) => void): void {
    events.pipe(takeUntilDestroyed(this.#destroyRef)).subscribe(handle);
  }
}
