/*
 * The page frame in whose outlet the router shows the active child route.
 */
import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

@Component({
  selector: 'reports-page',
  imports: [RouterOutlet],
  template: '<router-outlet />',
  host: { class: 'page' },
})
export class ReportsPage {}
