/*
 * Starts the app, once the imports with side effects have run.
 */
import './src/platform/builtIns';
import './src/platform/random';
import './src/notify/services/push';
import { registerRootComponent } from 'expo';
import { App } from './src/app/App';

registerRootComponent(App);
