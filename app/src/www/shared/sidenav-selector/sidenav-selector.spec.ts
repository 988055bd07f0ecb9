/*
 * Renders the list-and-detail frame inside a small host page and checks it through what a user
 * sees and presses. The host keeps the rows and the selected record in signals and writes each
 * output into `events`, so a test can change the inputs midway and read the order of the outputs.
 * The cases cover the row buttons, keyboard travel, an empty list and the phone layout.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatMenu } from '@angular/material/menu';
import { Router } from '@angular/router';
import { ViewSize } from '@core/state/view-size';
import { render, setUpWidgets } from '@www/testing/render';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { SidenavItem } from './sidenav-item';
import { SidenavSelector } from './sidenav-selector';

interface Tax {
  TaxId: number | string;
}

/**
 * Listens to delete but not to duplicate, which decides the buttons that a row gets. The selection
 * is fed back into the input, as a real page would do.
 */
@Component({
  imports: [MatMenu, SidenavSelector],
  template: `
    <sidenav-selector
      objectId="TaxId"
      objectName="Tax"
      [navItems]="rows()"
      [itemsMenu]="withMenu() ? menu : undefined"
      [selectedNavItem]="selected()"
      (selectedNavItemChange)="selected.set($event); events.push('select ' + $event.TaxId)"
      (onDelete)="events.push('delete ' + $event.TaxId)"
    >
      <p header2>Filters</p>
      <p>Editor</p>
      <button footer>Save</button>
    </sidenav-selector>
    <mat-menu #menu />
  `,
})
class Taxes {
  readonly rows = signal<SidenavItem<Tax>[]>([1, 2].map((TaxId) => ({ title: `Rate ${TaxId}`, object: { TaxId } })));
  readonly withMenu = signal(false);
  /**
   * Text here, while the rows hold numbers: the row of 1 must still be marked as the current one.
   */
  readonly selected = signal<Tax | undefined>({ TaxId: '1' });
  readonly events: string[] = [];
}

const button = (name: string) => page.getByRole('button', { name });

describe('SidenavSelector', () => {
  it('has only the row buttons that the page listens to, and selects before it asks to delete', async () => {
    setUpWidgets();
    const taxes = (await render(Taxes)).componentInstance;
    await expect.element(button('Rate 1')).toHaveAttribute('aria-current', 'true');
    await expect.element(button('Duplicate tax')).not.toBeInTheDocument();
    // The last delete button belongs to Rate 2 while Rate 1 is selected, so the record has to be
    // selected first.
    await button('Delete tax').last().click();
    // Polled because the component emits from timers, after the click has been handled.
    await expect.poll(() => taxes.events).toEqual(['select 2', 'delete 2']);

    taxes.withMenu.set(true);
    // One menu button for each of the two rows; the menu takes the place of the delete buttons.
    await expect.element(button('More actions')).toHaveLength(2);
    await expect.element(button('Delete tax')).not.toBeInTheDocument();
  });

  it('is one stop for the Tab key at the record on show, with the arrow keys inside', async () => {
    setUpWidgets();
    (await render(Taxes)).componentInstance.selected.set({ TaxId: 2 });
    await expect.element(button('Rate 2')).toHaveAttribute('aria-current', 'true');
    button('Add new tax').element().focus();
    await userEvent.tab();
    await expect.element(button('Rate 2')).toHaveFocus();
    // Up moves from Rate 2 to Rate 1, and Right moves along that row to its delete button.
    await userEvent.keyboard('{ArrowUp}{ArrowRight}');
    await expect.element(button('Delete tax').first()).toHaveFocus();
    // A single Tab leaves the whole list, wherever the arrow keys have led inside it.
    await userEvent.tab();
    await expect.element(button('Save')).toHaveFocus();
  });

  it('shows neither editor nor footer for an empty list, unless a search has emptied it', async () => {
    setUpWidgets();
    const taxes = (await render(Taxes)).componentInstance;
    taxes.rows.set([]);
    await expect.element(page.getByRole('heading', { name: 'Nothing here' })).toBeVisible();
    // A record is still selected, as after a search without hits, so the editor stays although no
    // row is left.
    await expect.element(page.getByText('Editor')).toBeVisible();
    taxes.selected.set(undefined);
    await expect.element(page.getByText('Editor')).not.toBeInTheDocument();
    await expect.element(button('Save')).not.toBeInTheDocument();
    await expect.element(button('Add new tax')).toBeVisible();
    await expect.element(page.getByText('Filters')).toBeVisible();
  });

  it('takes turns on a phone: list, editor, list, settings menu', async () => {
    // The smallest view size is what makes the component treat the screen as a phone.
    setUpWidgets().currentViewSize = ViewSize.XS;
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    await render(Taxes);
    await expect.element(page.getByText('Editor')).not.toBeVisible();
    await button('Rate 2').click();
    await expect.element(page.getByText('Editor')).toBeVisible();
    await expect.element(page.getByText('Rate 2')).not.toBeVisible();

    await button('Back').click();
    await expect.element(button('Rate 2')).toHaveAttribute('aria-current', 'true');
    // The first Back only brings the list to the front; the second, pressed on the list, leaves
    // the page.
    expect(navigate).not.toHaveBeenCalled();
    await button('Back').click();
    expect(navigate).toHaveBeenCalledWith('/app/settings/menu');
  });
});
