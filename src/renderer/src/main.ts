import '#faywick/kit';
import { start } from './startup/start';

start();
