/*
 * Gathers the kit's functions, tables and settings into one object and publishes it under two
 * global names. Importing it also loads the styles, starts the displays and wakes the speakers, so
 * the import alone has effects on the page.
 */
import './styles/index.css';
import { bindLinear, bindRotary } from './bindings';
import { bootPage, complete, haptic, now, powerOn, refuse, restart, setAccent, status } from './core';
import { drums } from './drums';
import { writeFigures } from './figures';
import { iconDropdown } from './iconDropdown';
import { iconKey } from './iconKey';
import { iconSeg } from './iconSeg';
import { icon, icons } from './icons/icons';
import { wireKeys } from './keys';
import { PHYSICS, Spinner } from './physics';
import { ruler } from './ruler';
import { segmented } from './segmented';
import { settings } from './settings';
import { SOUND_TABLE, sound, tone, wakeSpeakers } from './sounds';
import { tickBox } from './tickBox';
import { attachTip, hideTip, refreshTip } from './tips';

/** The window's one kit object, gathered from the members' own files. */
const kit = {
  settings,
  now,
  restart,
  haptic,
  complete,
  refuse,
  status,
  powerOn,
  setAccent,
  SOUND_TABLE,
  sound,
  tone,
  icons,
  icon,
  PHYSICS,
  Spinner,
  bindLinear,
  bindRotary,
  wireKeys,
  segmented,
  tickBox,
  ruler,
  drums,
  writeFigures,
  attachTip,
  hideTip,
  refreshTip,
  iconKey,
  iconDropdown,
  iconSeg,
};

/**
 * Derived from the object, so a member added there is typed everywhere at once.
 */
export type Faywick = typeof kit;

declare global {
  var Faywick: Faywick | undefined;
  var FW: Faywick | undefined;
}

globalThis.Faywick = kit;
// The same object, not a copy: a setting changed through one name holds for the other.
globalThis.FW = kit;
// Brings the displays up without the sound that powerOn adds.
bootPage();
void wakeSpeakers();
