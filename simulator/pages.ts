import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

/**
 * Serves the built application in `folder`; paths without an extension get index.html. For other
 * machines see panel/crypto.js.
 */
export const createPages = (folder: string, isForOtherMachines: boolean) =>
  new Hono()
    .use(async (c, next) => {
      await next();
      c.header('Cache-Control', 'no-cache');
    })
    .get('*', async (c, next) => {
      const isPage = !extname(c.req.path);
      if (isPage && isForOtherMachines) {
        const page = await readFile(join(folder, 'index.html'), 'utf8');
        const script = '<script type="module" src="/sim/crypto.js"></script></head>';
        return c.html(page.replace('</head>', script));
      }
      // Not created in advance, because it warns when the application is not built yet.
      const options = { root: folder, precompressed: true };
      return serveStatic({ ...options, ...(isPage && { path: 'index.html' }) })(c, next);
    });
