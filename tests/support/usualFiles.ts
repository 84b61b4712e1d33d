import type { PlannedLayer, ReadyLayer } from '#shared/types/exportLayer';
import type { ExportPlan, ReadyPlan } from '#shared/types/exportPlan';

/**
 * A plan as if its files had been read and were like most: films that keep their colours as HD video does, pictures
 * that stand still. Only basic grades work, and keys have no tables.
 */
export function usualFiles(plan: ExportPlan): ReadyPlan {
  return { ...plan, pictures: plan.pictures.flatMap(usualLayer) };
}

function usualLayer(layer: PlannedLayer): ReadyLayer | [] {
  if (layer.kind === 'strip') return layer.frames ? { ...layer, frames: layer.frames } : [];
  const look = {
    grade: layer.grade && { amounts: layer.grade, table: null },
    key: layer.key && { key: layer.key, tables: { matte: 'matte.cube', color: null } },
  };
  if (layer.kind === 'movingTitle') return { ...layer, ...look };
  if (layer.kind === 'still') return { ...layer, ...look, isSolid: false };
  const clock = { startSec: 0, pictureSec: 0, tickSec: 0, lateSec: 0, slipSec: 0 };
  const colors = { toHd: null, hasOtherLight: false, isDeep: false };
  return { ...layer, ...look, clock, colors, alphaCodec: null };
}
