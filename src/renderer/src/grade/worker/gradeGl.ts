/*
 * Grades pictures on the graphics card by looking up each pixel of a surface's shot in a 3D table.
 * Taking a picture stores the shot, and drawing uploads it, binds the table and hands out the
 * canvas's content as a bitmap. A surface needs a shot before it can be drawn, or drawing throws.
 * All surfaces share one canvas and one picture texture.
 */
import { GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import { bind, LOOK_UP, link, openGl, PIXELS } from './glProgram';
import { GlShots } from './glShots';
import type { Grader, Picture } from './grader';
import type { Table } from './recentTables';

const GRADE = `${PIXELS}
uniform sampler2D picture;
uniform sampler3D gradeTable;
${LOOK_UP}
void main() {
  // The drawing surface counts its rows from below.
  ivec2 place = ivec2(gl_FragCoord.xy);
  vec4 shot = texelFetch(picture, ivec2(place.x, textureSize(picture, 0).y - 1 - place.y), 0);
  result = vec4(lookUp(gradeTable, shot.rgb).rgb, shot.a);
}`;

const PICTURE_UNIT = 0;
const TABLE_UNIT = 1;

/** Has the graphics card look colours up. */
export class GradeGl implements Grader {
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #gl: WebGL2RenderingContext;
  readonly #shots: GlShots;

  /** Throws where there is no graphics card for it. */
  constructor(onLost: () => void) {
    const gl = openGl(this.#canvas, onLost);
    this.#gl = gl;
    this.#shots = new GlShots(gl);
    link(gl, GRADE, { picture: PICTURE_UNIT, gradeTable: TABLE_UNIT });
    // Stays bound to its unit, so each draw just refills it.
    bind(gl, PICTURE_UNIT, gl.TEXTURE_2D, gl.createTexture());
  }

  async take(surface: number, picture: Picture, width: number, height: number): Promise<void> {
    this.#shots.take(surface, picture, width, height);
  }

  draw(surface: number, table: Table): ImageBitmap {
    const shot = this.#shots.get(surface);
    const gl = this.#gl;
    Object.assign(this.#canvas, { width: shot.width, height: shot.height });
    // The viewport does not follow the canvas's size by itself.
    gl.viewport(0, 0, shot.width, shot.height);
    this.#shots.bindTable(TABLE_UNIT, table, GRADE_LUT_SIZE);
    // Binding the table left its unit active, and the upload goes to the active one.
    gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, shot);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    // Calls on a lost context fail silently, so without this a blank bitmap could pass for the
    // picture.
    if (gl.isContextLost()) throw new Error('the drawing context is lost');
    return this.#canvas.transferToImageBitmap();
  }

  forget(surface: number): void {
    this.#shots.forget(surface);
  }

  forgetTable(table: Table): void {
    this.#shots.forgetTable(table);
  }
}
