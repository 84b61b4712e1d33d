/*
 * Keeps one canvas per surface with its shot in display size, and one texture per table of
 * colours. Shots are drawn anew with each picture, whereas a table is uploaded once and then
 * merely bound again. Both stay until they are forgotten.
 */
import { bind } from './glProgram';
import type { Picture } from './grader';
import type { Table } from './recentTables';

/** Each surface's shot and the tables of colours, as a graphics card takes them. */
export class GlShots {
  readonly #gl: WebGL2RenderingContext;
  readonly #shots = new Map<number, OffscreenCanvas>();
  readonly #tables = new Map<Table, WebGLTexture>();

  constructor(gl: WebGL2RenderingContext) {
    this.#gl = gl;
  }

  take(surface: number, picture: Picture, width: number, height: number): void {
    const shot = this.#shots.get(surface) ?? new OffscreenCanvas(width, height);
    this.#shots.set(surface, shot);
    // This clears it, too.
    Object.assign(shot, { width, height });
    shot.getContext('2d')?.drawImage(picture, 0, 0, width, height);
  }

  get(surface: number): OffscreenCanvas {
    const shot = this.#shots.get(surface);
    if (!shot) throw new Error('the picture was never taken');
    return shot;
  }

  forget(surface: number): void {
    this.#shots.delete(surface);
  }

  /** Each entry has three values, or four. */
  bindTable(unit: number, table: Table, size: number): void {
    const gl = this.#gl;
    const known = this.#tables.get(table);
    const texture = known ?? gl.createTexture();
    bind(gl, unit, gl.TEXTURE_3D, texture);
    // Tables are known by identity, not content: numbers changed in the same array would not reach
    // the card.
    if (known) return;
    // The length tells the layout: at a size of 33, 143748 numbers mean four per entry and 107811
    // mean three.
    const [kept, given] = table.length === 4 * size ** 3 ? [gl.RGBA32F, gl.RGBA] : [gl.RGB32F, gl.RGB];
    gl.texImage3D(gl.TEXTURE_3D, 0, kept, size, size, size, 0, given, gl.FLOAT, table);
    this.#tables.set(table, texture);
  }

  forgetTable(table: Table): void {
    this.#gl.deleteTexture(this.#tables.get(table) ?? null);
    this.#tables.delete(table);
  }
}
