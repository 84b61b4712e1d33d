// What the programs for graphics cards share.

/** Covers the whole surface with two triangles. */
const VERTICES = `#version 300 es
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
}`;

/** Begins a program that works out pixels. */
export const PIXELS = `#version 300 es
precision highp float;
precision highp sampler3D;
out vec4 result;
`;

/** Blends the corners of the tetrahedron around a colour, in the same way as \`lutPixels\`. */
export const LOOK_UP = `
vec4 lookUp(sampler3D colors, vec3 color) {
  float last = float(textureSize(colors, 0).x - 1);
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
  return (1.0 - most) * texelFetch(colors, start, 0)
    + (most - middle) * texelFetch(colors, second, 0)
    + (middle - least) * texelFetch(colors, third, 0)
    + least * texelFetch(colors, end, 0);
}
`;

/** Names of graphics cards that the processor emulates. */
const EMULATED = /swiftshader|llvmpipe|software|basic render/i;

/** Throws where there is no graphics card for it. */
export function openGl(canvas: OffscreenCanvas, onLost: () => void): WebGL2RenderingContext {
  const gl = canvas.getContext('webgl2', { premultipliedAlpha: false, antialias: false, depth: false });
  if (!gl) throw new Error('there is no WebGL');
  const names = gl.getExtension('WEBGL_debug_renderer_info');
  const card = names ? `${gl.getParameter(names.UNMASKED_RENDERER_WEBGL)}` : '';
  if (EMULATED.test(card)) throw new Error(`${card} is no graphics card`);
  canvas.addEventListener('webglcontextlost', onLost);
  return gl;
}

/** `units` says where the program finds its textures, by the names it has for them. */
export function link(
  gl: WebGL2RenderingContext,
  pixels: string,
  units: Readonly<Record<string, number>>,
): WebGLProgram {
  const program = gl.createProgram();
  const shaders = [
    [gl.VERTEX_SHADER, VERTICES],
    [gl.FRAGMENT_SHADER, pixels],
  ] as const;
  const faults = shaders.map(([kind, text]) => {
    const shader = gl.createShader(kind) as WebGLShader;
    gl.shaderSource(shader, text);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
    return gl.getShaderInfoLog(shader);
  });
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
    throw new Error([...faults, gl.getProgramInfoLog(program)].filter(Boolean).join('\n'));
  }
  gl.useProgram(program);
  for (const [name, unit] of Object.entries(units)) gl.uniform1i(gl.getUniformLocation(program, name), unit);
  return program;
}

/** The texture's entries are read one by one, as they are. */
export function bind(
  gl: WebGL2RenderingContext,
  unit: number,
  kind: number,
  texture: WebGLTexture | null,
): void {
  gl.activeTexture(gl.TEXTURE0 + unit);
  gl.bindTexture(kind, texture);
  gl.texParameteri(kind, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texParameteri(kind, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
}
