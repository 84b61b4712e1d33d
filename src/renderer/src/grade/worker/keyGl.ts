/*
 * Keys one surface's shot on the graphics card, in two passes or four. The first looks up each
 * colour and writes what is left of it, with how much stays as alpha. With a choke, two more
 * passes shrink that alpha along the rows and then the columns. The last joins the results with
 * the shot on the one canvas that is handed back. Each pass finds the earlier results by texture
 * unit, so the units, the samplers and the order of the passes must agree.
 */
import { KEY_LUT_SIZE } from '#shared/key/chromaKeyMath';
import { CORE_DIRECTIONS, type KeyEdge, ringOffsets } from '#shared/key/keyEdge';
import { bind, LOOK_UP, link, openGl, PIXELS } from './glProgram';
import { GlShots } from './glShots';
import type { Picture } from './grader';
import type { Keyer } from './keyer';
import type { Table } from './recentTables';

/** Each colour by itself: what is left of it, and how much of it stays. */
const COLORS = `${PIXELS}
uniform sampler2D picture;
uniform sampler3D keyTable;
${LOOK_UP}
void main() {
  result = lookUp(keyTable, texelFetch(picture, ivec2(gl_FragCoord.xy), 0).rgb);
}`;

/** The least that stays along one direction. */
const LEAST = `${PIXELS}
uniform sampler2D matte;
uniform ivec2 way;
uniform float radius;
float stays(int at) {
  ivec2 last = textureSize(matte, 0) - 1;
  return texelFetch(matte, clamp(ivec2(gl_FragCoord.xy) + at * way, ivec2(0), last), 0).a;
}
void main() {
  int whole = int(radius);
  float least = 1.0;
  for (int at = -whole; at <= whole; at++) least = min(least, stays(at));
  float beyond = min(least, min(stays(-whole - 1), stays(whole + 1)));
  result = vec4(mix(least, beyond, fract(radius)));
}`;

/** Keys the picture by what the other shaders have made, as `keyPixels` does. */
const JOINED = `${PIXELS}
uniform sampler2D picture;
uniform sampler2D keyed;
uniform sampler2D choked;
uniform ivec2 ring[${CORE_DIRECTIONS}];
uniform int ringLength;
uniform bool showsMatte;
void main() {
  ivec2 last = textureSize(picture, 0) - 1;
  // The drawing surface counts its rows from below.
  ivec2 place = ivec2(int(gl_FragCoord.x), last.y - int(gl_FragCoord.y));
  vec4 shot = texelFetch(picture, place, 0);
  float inside = ringLength > 0 ? 1.0 : 0.0;
  for (int at = 0; at < ringLength; at++) {
    inside = min(inside, texelFetch(keyed, clamp(place + ring[at], ivec2(0), last), 0).a);
  }
  float kept = max(texelFetch(choked, place, 0).a, inside);
  vec3 color = mix(texelFetch(keyed, place, 0).rgb, shot.rgb, inside);
  result = showsMatte ? vec4(vec3(kept), shot.a) : vec4(color, shot.a * kept);
}`;

const PICTURE_UNIT = 0;
const TABLE_UNIT = 1;
/** What the steps in between draw, by the unit where the next one finds it. */
const KEYED_UNIT = 2;
/**
 * The rows need a texture of their own, as a pass cannot read the texture it draws into.
 */
const ROWS_UNIT = 3;
const CHOKED_UNIT = 4;

/** Has the graphics card key. */
export class KeyGl implements Keyer {
  /**
   * Shared by all surfaces: the next draw, for whichever surface, overwrites what the last one
   * returned.
   */
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #gl: WebGL2RenderingContext;
  readonly #shots: GlShots;
  readonly #colors: WebGLProgram;
  readonly #least: WebGLProgram;
  readonly #joined: WebGLProgram;
  readonly #between = new Map<number, { texture: WebGLTexture; buffer: WebGLFramebuffer }>();

  /** Throws where there is no graphics card for it. */
  constructor(onLost: () => void) {
    const gl = openGl(this.#canvas, onLost);
    this.#gl = gl;
    this.#shots = new GlShots(gl);
    // Samplers that stay on one unit are set here; `matte` and `choked` change between draws and
    // are set there.
    this.#colors = link(gl, COLORS, { picture: PICTURE_UNIT, keyTable: TABLE_UNIT });
    this.#least = link(gl, LEAST, {});
    this.#joined = link(gl, JOINED, { picture: PICTURE_UNIT, keyed: KEYED_UNIT });
    bind(gl, PICTURE_UNIT, gl.TEXTURE_2D, gl.createTexture());
    // The textures get their size only in `#drawTo`. The framebuffer stays attached to its texture
    // when that is given a new size, so it is made just once.
    for (const unit of [KEYED_UNIT, ROWS_UNIT, CHOKED_UNIT]) {
      const texture = gl.createTexture();
      const buffer = gl.createFramebuffer();
      bind(gl, unit, gl.TEXTURE_2D, texture);
      gl.bindFramebuffer(gl.FRAMEBUFFER, buffer);
      gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
      this.#between.set(unit, { texture, buffer });
    }
  }

  async take(surface: number, picture: Picture, width: number, height: number): Promise<void> {
    this.#shots.take(surface, picture, width, height);
  }

  draw(surface: number, table: Table, edge: KeyEdge | null, showsMatte: boolean): OffscreenCanvas {
    const shot = this.#shots.get(surface);
    const { width, height } = shot;
    const gl = this.#gl;
    Object.assign(this.#canvas, { width, height });
    // The viewport does not follow the canvas when its size changes.
    gl.viewport(0, 0, width, height);
    gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, shot);
    this.#shots.bindTable(TABLE_UNIT, table, KEY_LUT_SIZE);
    gl.useProgram(this.#colors);
    this.#drawTo(KEYED_UNIT, width, height);

    const choke = edge?.choke ?? 0;
    if (choke > 0) {
      // The least along rows, then along columns, covers a square around the pixel with few reads.
      // A choke of 1.5 mixes, in each direction, the least within one pixel and the least within
      // two, half and half.
      this.#drawLeast(KEYED_UNIT, [1, 0], choke);
      this.#drawTo(ROWS_UNIT, width, height);
      this.#drawLeast(ROWS_UNIT, [0, 1], choke);
      this.#drawTo(CHOKED_UNIT, width, height);
    }

    // Where the whole ring around a pixel stays, the last pass gives the pixel back its colour as
    // shot. Without a ring no pixel counts as inside.
    const ring = edge?.ring ? ringOffsets(edge.ring) : [];
    const place = (name: string) => gl.getUniformLocation(this.#joined, name);
    gl.useProgram(this.#joined);
    // Without a choke the two passes were skipped and their texture may be stale, so the keyed
    // alpha is read instead.
    gl.uniform1i(place('choked'), choke > 0 ? CHOKED_UNIT : KEYED_UNIT);
    gl.uniform1i(place('ringLength'), ring.length);
    // WebGL refuses an empty list here; with a length of 0 the shader never reads the ring.
    if (ring.length > 0) gl.uniform2iv(place('ring'), ring.flat());
    gl.uniform1i(place('showsMatte'), Number(showsMatte));
    // Null stands for the canvas. Only this pass turns the rows over: at a height of 100, row 0
    // from below reads row 99 of the textures.
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    // Calls on a lost context fail silently, so without this a blank canvas would pass for a keyed
    // picture.
    if (gl.isContextLost()) throw new Error('the drawing context is lost');
    return this.#canvas;
  }

  forget(surface: number): void {
    this.#shots.forget(surface);
  }

  forgetTable(table: Table): void {
    this.#shots.forgetTable(table);
  }

  /**
   * Only prepares the pass: `#drawTo` must follow, with another unit than `matteUnit`.
   */
  #drawLeast(matteUnit: number, way: readonly [number, number], radius: number): void {
    const gl = this.#gl;
    const place = (name: string) => gl.getUniformLocation(this.#least, name);
    gl.useProgram(this.#least);
    gl.uniform1i(place('matte'), matteUnit);
    gl.uniform2i(place('way'), ...way);
    gl.uniform1f(place('radius'), radius);
  }

  /**
   * Runs whichever program is in use, so that and its uniforms must be set before.
   */
  #drawTo(unit: number, width: number, height: number): void {
    const gl = this.#gl;
    const { texture, buffer } = this.#between.get(unit) as {
      texture: WebGLTexture;
      buffer: WebGLFramebuffer;
    };
    // Bound first, because `texImage2D` works on the active unit; null makes room without filling
    // it.
    bind(gl, unit, gl.TEXTURE_2D, texture);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null);
    gl.bindFramebuffer(gl.FRAMEBUFFER, buffer);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
  }
}
