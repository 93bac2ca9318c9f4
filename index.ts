import './src/platform/random';
import { registerRootComponent } from 'expo';
import { App } from './src/app/App';

registerRootComponent(App);
