import { type EnvironmentProviders, type Provider, type Type } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { MATERIAL_ANIMATIONS } from '@angular/material/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { FORM_PROVIDERS } from '@shared/providers/form-providers';
import { coreTestProviders } from './test-session';

/** The root's form defaults, and no animations to wait for. */
export const WIDGET_PROVIDERS: Provider[] = [
  FORM_PROVIDERS,
  { provide: MATERIAL_ANIMATIONS, useValue: { animationsDisabled: true } },
];

/** Sets up what any widget needs, on a wide screen, with no session and no back-end. */
export function setUpWidgets(...providers: (Provider | EnvironmentProviders)[]): StateProvider {
  TestBed.configureTestingModule({ providers: [providers, coreTestProviders(), WIDGET_PROVIDERS] });
  const state = TestBed.inject(StateProvider);
  state.currentViewSize = ViewSize.LG;
  return state;
}

/** Draws a component in the page, where Vitest's `page` finds it by role and name. */
export async function render<T>(
  component: Type<T>,
  inputs: Partial<Record<keyof T, unknown>> = {},
): Promise<ComponentFixture<T>> {
  const fixture = TestBed.createComponent(component);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  return fixture;
}
