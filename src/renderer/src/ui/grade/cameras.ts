/*
 * Lists the camera logs that a track can be set to, and gives their short names for use in running
 * text.
 */
import type { IconOption } from '#faywick/iconDropdown';
import type { CameraLog } from '#shared/types/grade';

/**
 * Each name starts with "Camera: ", which nameOf() cuts off by that exact text; an entry with
 * another prefix would keep it in messages.
 */
export const CAMERAS: readonly IconOption<CameraLog>[] = [
  {
    value: 'none',
    icon: 'cam-none',
    name: 'Camera: Normal Video',
    desc: 'The footage is ordinary Rec.709 video (phones, webcams, screen recordings). Nothing is converted.',
  },
  {
    value: 'arri-logc3',
    icon: 'cam-logc3',
    name: 'Camera: ARRI LogC3',
    desc: 'ALEXA Classic, Mini, LF, Mini LF and 35 in LogC3: ARRI Wide Gamut 3, EI 800.',
  },
  {
    value: 'arri-logc4',
    icon: 'cam-logc4',
    name: 'Camera: ARRI LogC4',
    desc: 'ALEXA 35 in LogC4: ARRI Wide Gamut 4.',
  },
  {
    value: 'sony-slog3',
    icon: 'cam-slog3',
    name: 'Camera: Sony S-Log3',
    desc: 'Sony S-Log3 with S-Gamut3.Cine (FX, Alpha and Venice cameras).',
  },
  {
    value: 'pana-vlog',
    icon: 'cam-vlog',
    name: 'Camera: Panasonic V-Log',
    desc: 'Panasonic V-Log with V-Gamut (Lumix and Varicam).',
  },
  {
    value: 'canon-clog3',
    icon: 'cam-clog3',
    name: 'Camera: Canon Log 3',
    desc: 'Canon Log 3 with Cinema Gamut (EOS R and Cinema EOS).',
  },
  {
    value: 'apple-log',
    icon: 'cam-applelog',
    name: 'Camera: Apple Log',
    desc: 'iPhone 15 Pro and later recording ProRes Log.',
  },
];

/** As in "shot in Sony S-Log3". */
export function nameOf(camera: CameraLog): string {
  // 'sony-slog3' is found as "Camera: Sony S-Log3" and gives "Sony S-Log3"; 'none' gives "Normal
  // Video". A value that is not in the list gives an empty string.
  return CAMERAS.find(({ value }) => value === camera)?.name.replace('Camera: ', '') ?? '';
}
