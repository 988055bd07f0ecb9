import { bootstrapApplication } from '@angular/platform-browser';
import { AppRoot } from './app-root';

void bootstrapApplication(AppRoot);
