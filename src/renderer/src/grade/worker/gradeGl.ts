import { GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import type { Grader } from './grader';
import type { GradeTable } from './gradeTables';

/** Covers the whole surface with two triangles. */
const VERTICES = `#version 300 es
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
}`;

/** Blends the corners of the tetrahedron around a colour, in the same way as \`lutPixels\`. */
const PIXELS = `#version 300 es
precision highp float;
precision highp sampler3D;
uniform sampler2D picture;
uniform sampler3D gradeTable;
out vec4 result;

vec3 graded(vec3 color) {
  float last = float(textureSize(gradeTable, 0).x - 1);
  vec3 place = color * last;
  vec3 cell = min(floor(place), last - 1.0);
  vec3 part = place - cell;
  float most = max(part.r, max(part.g, part.b));
  float least = min(part.r, min(part.g, part.b));
  float middle = part.r + part.g + part.b - most - least;
  ivec3 red = ivec3(1, 0, 0);
  ivec3 green = ivec3(0, 1, 0);
  ivec3 blue = ivec3(0, 0, 1);
  ivec3 start = ivec3(cell);
  ivec3 end = start + 1;
  ivec3 second = start + (most == part.r ? red : most == part.g ? green : blue);
  ivec3 third = end - (least == part.b ? blue : least == part.g ? green : red);
  return (1.0 - most) * texelFetch(gradeTable, start, 0).rgb
    + (most - middle) * texelFetch(gradeTable, second, 0).rgb
    + (middle - least) * texelFetch(gradeTable, third, 0).rgb
    + least * texelFetch(gradeTable, end, 0).rgb;
}

void main() {
  // The drawing surface counts its rows from below.
  ivec2 place = ivec2(gl_FragCoord.xy);
  vec4 shot = texelFetch(picture, ivec2(place.x, textureSize(picture, 0).y - 1 - place.y), 0);
  result = vec4(graded(shot.rgb), shot.a);
}`;

const PICTURE_UNIT = 0;
const TABLE_UNIT = 1;

/** Names of graphics cards that the processor emulates. */
const EMULATED = /swiftshader|llvmpipe|software|basic render/i;

/** Has the graphics card look colours up. */
export class GradeGl implements Grader {
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #gl: WebGL2RenderingContext;
  readonly #shots = new Map<number, OffscreenCanvas>();
  readonly #tables = new Map<GradeTable, WebGLTexture>();

  /** Throws where there is no graphics card for it. */
  constructor(onLost: () => void) {
    const gl = this.#canvas.getContext('webgl2', {
      premultipliedAlpha: false,
      antialias: false,
      depth: false,
    });
    if (!gl) throw new Error('there is no WebGL');
    const names = gl.getExtension('WEBGL_debug_renderer_info');
    const card = names ? `${gl.getParameter(names.UNMASKED_RENDERER_WEBGL)}` : '';
    if (EMULATED.test(card)) throw new Error(`${card} is no graphics card`);
    this.#gl = gl;
    this.#canvas.addEventListener('webglcontextlost', onLost);
    const program = link(gl);
    gl.useProgram(program);
    gl.uniform1i(gl.getUniformLocation(program, 'picture'), PICTURE_UNIT);
    gl.uniform1i(gl.getUniformLocation(program, 'gradeTable'), TABLE_UNIT);
    bind(gl, PICTURE_UNIT, gl.TEXTURE_2D, gl.createTexture());
  }

  async take(
    surface: number,
    picture: VideoFrame | ImageBitmap,
    width: number,
    height: number,
  ): Promise<void> {
    const shot = this.#shots.get(surface) ?? new OffscreenCanvas(width, height);
    this.#shots.set(surface, shot);
    // This clears it, too.
    Object.assign(shot, { width, height });
    shot.getContext('2d')?.drawImage(picture, 0, 0, width, height);
  }

  draw(surface: number, table: GradeTable): ImageBitmap {
    const shot = this.#shots.get(surface);
    if (!shot) throw new Error('the picture was never taken');
    const gl = this.#gl;
    Object.assign(this.#canvas, { width: shot.width, height: shot.height });
    gl.viewport(0, 0, shot.width, shot.height);
    bind(gl, TABLE_UNIT, gl.TEXTURE_3D, this.#textureOf(table));
    gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, shot);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    if (gl.isContextLost()) throw new Error('the drawing context is lost');
    return this.#canvas.transferToImageBitmap();
  }

  forget(surface: number): void {
    this.#shots.delete(surface);
  }

  forgetTable(table: GradeTable): void {
    this.#gl.deleteTexture(this.#tables.get(table) ?? null);
    this.#tables.delete(table);
  }

  #textureOf(table: GradeTable): WebGLTexture {
    const known = this.#tables.get(table);
    if (known) return known;
    const gl = this.#gl;
    const texture = gl.createTexture();
    bind(gl, TABLE_UNIT, gl.TEXTURE_3D, texture);
    const size = GRADE_LUT_SIZE;
    gl.texImage3D(gl.TEXTURE_3D, 0, gl.RGB32F, size, size, size, 0, gl.RGB, gl.FLOAT, table);
    this.#tables.set(table, texture);
    return texture;
  }
}

/** Its entries are read one by one, as they are. */
function bind(gl: WebGL2RenderingContext, unit: number, kind: number, texture: WebGLTexture): void {
  gl.activeTexture(gl.TEXTURE0 + unit);
  gl.bindTexture(kind, texture);
  gl.texParameteri(kind, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texParameteri(kind, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
}

function link(gl: WebGL2RenderingContext): WebGLProgram {
  const program = gl.createProgram();
  const shaders = [
    [gl.VERTEX_SHADER, VERTICES],
    [gl.FRAGMENT_SHADER, PIXELS],
  ] as const;
  const faults = shaders.map(([kind, text]) => {
    const shader = gl.createShader(kind) as WebGLShader;
    gl.shaderSource(shader, text);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
    return gl.getShaderInfoLog(shader);
  });
  gl.linkProgram(program);
  if (gl.getProgramParameter(program, gl.LINK_STATUS)) return program;
  throw new Error([...faults, gl.getProgramInfoLog(program)].filter(Boolean).join('\n'));
}
