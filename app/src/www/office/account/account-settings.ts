/*
 * Shows the open account page in an outlet, inside a host with the page class.
 */
import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

@Component({
  selector: 'account-settings',
  imports: [RouterOutlet],
  template: '<router-outlet />',
  host: { class: 'page' },
})
export class AccountSettings {}
