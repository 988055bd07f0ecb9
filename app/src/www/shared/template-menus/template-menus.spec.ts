/*
 * Opens the template menus from buttons in a host component, as real pages do, and checks what
 * they list, emit or navigate to. Each test signs in to a test session, changes the store's fields
 * and only then renders, and the host collects every emitted template in one array.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatMenuTrigger } from '@angular/material/menu';
import { Router } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import type { Template } from '@model/templates/template';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { PrintMenu } from './print-menu';
import { TemplateTypes } from './template-types';
import { TextMessageMenu } from './text-message-menu';

@Component({
  imports: [MatMenuTrigger, PrintMenu, TextMessageMenu],
  template: `
    <print-menu #print [printTypes]="[0, 2]" (onAction)="picked.push($event)" />
    <text-message-menu #text [textMessageTypes]="[0]" (onAction)="picked.push($event)" />
    <button [matMenuTriggerFor]="print.printMenu()">Print</button>
    <button [matMenuTriggerFor]="text.textMessageMenu()">Text</button>
  `,
})
class Host {
  readonly picked: Template[] = [];
}

/**
 * Without `exact`, a name would also match as part of a longer one.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const choose = (name: string) => page.getByRole('menuitem', { name, exact: true }).click();

async function show(changes: object) {
  await signInTestSession({}, WIDGET_PROVIDERS);
  // The session has to have a store by now. Without one the changes would land on a throwaway
  // object and the menus would not see them.
  Object.assign(TestBed.inject(StateProvider).Store ?? {}, changes);
  // The array itself is handed out, not a snapshot, so templates picked later show up in it.
  return (await render(Host)).componentInstance.picked;
}

describe('template menus', () => {
  it('lists the templates of the accepted types', async () => {
    // The host accepts types 0 and 2, so type 1 drops out. The rest keep the store's order, 2
    // before 0, not the order of the accepted types.
    const picked = await show({ PrintTemplates: [2, 1, 0].map((Type) => ({ Type, Name: `Type ${Type}` })) });
    await press('Print');
    expect(
      page
        .getByRole('menu')
        .element()
        .textContent.match(/Type \d/g),
    ).toEqual(['Type 2', 'Type 0']);
    await choose('Type 0');
    expect(picked).toMatchObject([{ Type: 0 }]);
  });

  it('leads to the settings when there is none', async () => {
    await show({ PrintTemplates: [] });
    await press('Print');
    await choose('Add print template');
    // Navigation is asynchronous and the menu does not wait for it, hence the polling.
    await expect.poll(() => TestBed.inject(Router).url).toBe('/app/settings/printtemplates');
  });

  it('composes a custom message with a tag and one reply line, and counts its credits', async () => {
    const picked = await show({ TextMessageSettings: { SenderID: 'Shop' } });
    const [tag] = TestBed.inject(TemplateTypes).tagsOf(0);
    await press('Text');
    await choose('Send custom text message');
    // One character more than the 160 that fit a single text message, so the count must go to 2.
    await page.getByRole('textbox').fill('a'.repeat(161));
    await expect.element(page.getByText('Total credits: 2')).toBeVisible();
    // Filling replaces the long text, so the message starts again from 'Hi '.
    await page.getByRole('textbox').fill('Hi ');
    await press('Add tag');
    await choose(tag.Name);
    await press('Add reply link');
    // The second press must add nothing: the expected text has a single reply line.
    await press('Add reply link');
    await press('Send message');
    await expect
      .poll(() => picked)
      .toMatchObject([{ Sender: 'Shop', RecipientType: 0, Template: `Hi {${tag.Name}}\nReply: {ReplyLink}` }]);
  });

  it('composes nothing without a sender id', async () => {
    await show({ TextMessageSettings: {} });
    await press('Text');
    await choose('Send custom text message');
    await expect.element(page.getByText('Sender ID not set')).toBeVisible();
  });
});
