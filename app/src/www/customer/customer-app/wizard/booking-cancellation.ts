/*
 * Shows one fixed question for appointments and for pickups and deliveries, without logic.
 */
import { Component } from '@angular/core';

@Component({
  selector: 'appointmentCancellation, pickupDeliveryCancellation',
  template: '<p>Are you sure you want to cancel this appointment?</p>',
  host: { class: 'page-content', role: 'main' },
})
export class BookingCancellation {}
