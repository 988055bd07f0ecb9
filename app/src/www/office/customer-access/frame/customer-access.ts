/*
 * Gives the customer access pages one host element and an outlet to appear in.
 */
import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

@Component({
  selector: 'customerAccess',
  imports: [RouterOutlet],
  template: '<router-outlet />',
  host: { class: 'page' },
})
export class CustomerAccess {}
