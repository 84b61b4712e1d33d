import type { Page } from 'puppeteer-core';

/** Runs a script in the worker that draws graded pictures, before its own. To be called before there is any. */
export async function beforePainter(page: Page, script: string): Promise<void> {
  await page.evaluate(`{
    const { Worker } = globalThis;
    globalThis.Worker = function (address) {
      const script = ${JSON.stringify(script)} + 'importScripts("' + address + '")';
      return new Worker(URL.createObjectURL(new Blob([script])));
    };
  }`);
}

/** Has graded pictures drawn by WebGL, although the browser only emulates it. `usedContext` is the worker's context. */
export function useGraphicsCard(page: Page): Promise<void> {
  return beforePainter(
    page,
    `const { getExtension } = WebGL2RenderingContext.prototype;
    WebGL2RenderingContext.prototype.getExtension = function (name) {
      self.usedContext = this;
      return name === 'WEBGL_debug_renderer_info' ? null : getExtension.call(this, name);
    };`,
  );
}
