/*
 * Puts the whole page together once, as it loads: the imports bring in the kit and add the page's
 * drawings, then the sections are built and appended in a single call.
 */
import '../kit';
import './drawings';
import { wireKeys } from '../keys';
import { bodies } from './bodies';
import { choices } from './choices';
import { make } from './html';
import { iconKeys, textKeys } from './keys';
import { readouts } from './readouts';
import { rulers } from './rulers';
import { values } from './values';

const half = (...sections: readonly HTMLElement[]) => make('div', '', {}, ...sections);

document.body.append(
  make(
    'main',
    'fw-stage',
    {},
    make('h1', 'title', {}, 'The kit'),
    values(),
    make('div', 'halves', {}, half(iconKeys(), choices(), rulers()), half(textKeys(), readouts(), bodies())),
  ),
);
wireKeys();
// Comes after the append, since the query finds only what is already in the document.
for (const element of document.querySelectorAll('[data-state="refused"]')) element.classList.add('fw-refuse');
